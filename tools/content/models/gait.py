"""Running feet that stand on the ground: legs bend as a foot needs them that stays where it was put down while the
body goes on over it."""
import math

KEYS = 16  # of a round


def at(keys, time, loop=True):
    """Between the keys of a curve, as the engine leads it."""
    def slope(i):
        if 0 < i < len(keys) - 1:
            before, after = keys[i - 1], keys[i + 1]
            span = after[0] - before[0]
        elif loop and len(keys) > 2:
            before, after = keys[-2], keys[1]
            span = after[0] - keys[0][0] + keys[-1][0] - before[0]
        else:
            return [0] * (len(keys[0]) - 1)
        return [(b - a) / span for a, b in zip(before[1:], after[1:])]
    for i, (a, b) in enumerate(zip(keys, keys[1:])):
        if time <= b[0]:
            span = b[0] - a[0]
            t = (time - a[0]) / span
            return [p * (2 * t**3 - 3 * t**2 + 1) + u * span * (t**3 - 2 * t**2 + t) + q * (3 * t**2 - 2 * t**3) +
                    v * span * (t**3 - t**2) for p, q, u, v in zip(a[1:], b[1:], slope(i), slope(i + 1))]
    return list(keys[-1][1:])


def turned(y, z, degrees):
    angle = math.radians(degrees)
    return y * math.cos(angle) - z * math.sin(angle), y * math.sin(angle) + z * math.cos(angle)


def sole(model, bone):
    """The middle of what touches the ground below that bone."""
    own = [place for corners, _ in model.faces for place, bones in corners if list(bones) == [bone]]
    ground = min(place[1] for place in own)
    low = [place for place in own if place[1] < ground + 0.03]
    return sum(place[0] for place in low) / len(low), ground, sum(place[2] for place in low) / len(low)


def legs(model, turns, moves, upper, lower, stride, speed, phase, down=0.3, lift=0.3, bend=1):
    """Keys for both bones of a leg. `turns` and `moves` are what the bones above them do, as shares of the round;
    `down` is the share of it that the foot stands, `bend` is -1 where the joint bends forwards."""
    above, bone = [], model.bones[upper][0]
    while bone:
        above.insert(0, bone)
        bone = model.bones[bone][0]
    hip, knee = model.bones[upper][1][1:], model.bones[lower][1][1:]
    foot = sole(model, lower)[1:]
    thigh, shin = (knee[0] - hip[0], knee[1] - hip[1]), (foot[0] - knee[0], foot[1] - knee[1])
    a, b = math.hypot(*thigh), math.hypot(*shin)
    lean_a, lean_b = math.atan2(thigh[1], -thigh[0]), math.atan2(shin[1], -shin[0])
    travel = speed * stride * down
    made = [], []
    for i in range(KEYS + 1):
        time = i / KEYS
        way = (time + phase) % 1
        if way < down:
            y, z = foot[0], foot[1] + travel * (0.5 - way / down)
        else:
            # Off the ground and onto it with the ground's own speed.
            share, pull = (way - down) / (1 - down), (1 - down) / down
            y = foot[0] + lift * math.sin(math.pi * share) * (a + b)
            z = foot[1] + travel * (3 * share**2 - 2 * share**3 - 0.5 - pull * share * (1 - share) * (1 - 2 * share))
        # Into the space of the bone that carries the leg.
        angle, origin = 0, (0, 0)
        for name in above:
            parent = model.bones[name][0]
            rest = model.bones[parent][1] if parent else (0, 0, 0)
            move = at(moves[name], time) if name in moves else (0, 0, 0)
            step = turned(*(p - q + m for p, q, m in zip(model.bones[name][1][1:], rest[1:], move[1:])), angle)
            origin = origin[0] + step[0], origin[1] + step[1]
            angle += at(turns[name], time)[0] if name in turns else 0
        last = model.bones[above[-1]][1][1:]
        y, z = turned(y - origin[0], z - origin[1], -angle)
        y, z = y - (hip[0] - last[0]), z - (hip[1] - last[1])
        reach = min(math.hypot(y, z), (a + b) * 0.995)
        open_by = math.acos(max(min((reach**2 - a**2 - b**2) / (2 * a * b), 1), -1)) * bend
        along = math.atan2(z, -y) + math.atan2(b * math.sin(open_by), a + b * math.cos(open_by))
        made[0].append((time, round(math.degrees(lean_a - along), 1), 0, 0))
        made[1].append((time, round(math.degrees(open_by - lean_a + lean_b), 1), 0, 0))
    return made


def onwards(keys, rounds):
    """The same round for longer or shorter than it lasts."""
    last = [(rounds, *at(keys, rounds % 1))]
    kept = [(i + key[0], *key[1:]) for i in range(math.ceil(rounds)) for key in keys[:-1] if i + key[0] < rounds - 0.01]
    return [(time / rounds, *(round(part, 3) for part in turn)) for time, *turn in kept + last]
