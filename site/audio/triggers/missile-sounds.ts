/**
 * Decides when the sounds of missiles start in a game that isn't joined. Besides the server's missiles it sounds
 * those that only the game's client makes, at the ticks when it would make them. In a player's game the engine's client
 * reports them all.
 */
import type { MissileBirth } from "../../engine/records/sounds.ts";
import { MISSILE_FIELD } from "../../engine/values.ts";
import { createMissileMakers } from "./missile-makers.ts";
import type { HeardEntity, MissileRules } from "./missile-rules.ts";
import type { PlayRow } from "./trigger-tables.ts";
import { createVolcanoSounds } from "./volcano-sounds.ts";

const BIRTH = Object.freeze({ silent: 0, blastRun: 1, volcano: 2, atOnce: 3, makersPick: 5 });
const DO_METEOR = 9;
const DO_BOULDER = 47;
const HIT_RELEASES_BOULDER = 53;

const BLAST_INTERVAL = 2;
const MONSTER_IMPACT_DELAY = 3;
/** How many missiles of each kind a boulder bursts into. */
const BOULDER_DEBRIS = [
  [MISSILE_FIELD.hitSubMissile1, 1],
  [MISSILE_FIELD.hitSubMissile2, 10],
  [MISSILE_FIELD.hitSubMissile3, 18],
] as const;

interface Sound {
  readonly row: number;
  readonly kind: "missile-travel" | "missile-hit";
  readonly unitId: number;
  readonly classId: number;
}

interface PendingSound {
  readonly sound: Sound;
  readonly tick: number;
  readonly ofBoulder?: "bounce" | "debris" | undefined;
}

interface LiveMissile {
  readonly classId: number;
  readonly bornAt: number;
  /** The client's own fireball. */
  readonly own: boolean;
  last: HeardEntity;
}

/** A held stream of missiles, such as a breath of fire, which sounds at its own pace. */
interface BlastRun {
  readonly firstId: number;
  nextBlast: number;
  lastMissile: number;
}

/** Heights count 1/2048 pixel. */
const PIXEL = 2048;
const GRAVITY = 0x1000;
const LONGEST_FLIGHT = 999;

/** Returns the frames at which a boulder bounces that first comes down after `flight` frames. */
export function bounceFrames(count: number, dampingPercent: number, flight: number): number[] {
  const frames: number[] = [];
  let height = 0;
  let speed = PIXEL * flight;
  for (let frame = 1; flight > 0 && frame <= LONGEST_FLIGHT && frames.length < count; frame++) {
    height += speed;
    speed -= GRAVITY;
    if (height >= PIXEL) continue;
    speed = Math.trunc((-dampingPercent * speed) / 100);
    height = 0;
    frames.push(frame);
  }
  return frames;
}

/** The client's boulder is a tick ahead of the snapshot's. */
function entersNextSubtile(last: HeardEntity, now: HeardEntity): boolean {
  return (["preciseX", "preciseY"] as const).some((axis) => {
    const [from, to] = [last[axis], now[axis]];
    return from != null && to != null && Math.floor(2 * to - from) !== Math.floor(to);
  });
}

export type MissileSounds = ReturnType<typeof createMissileSounds>;

export function createMissileSounds(rules: MissileRules, play: PlayRow) {
  let update = followWorld(rules, play);
  return {
    /** Once per game tick. `births` also lists the missiles that were made and removed within this tick. */
    update: (...tick: Parameters<typeof update>): void => update(...tick),
    /** Forgets all missiles, for another world. The page doesn't call it: each game has sound triggers of its own. */
    reset(): void {
      update = followWorld(rules, play);
    },
  };
}

function followWorld(rules: MissileRules, play: PlayRow) {
  const { field, onClient } = rules;
  const live = new Map<number, LiveMissile>();
  const blastRuns = new Map<number, BlastRun>();
  let pending: PendingSound[] = [];
  let lifeOfUnits = new Map<string, number>();
  let listedBefore: ReadonlySet<number> = new Set();
  let now = 0;

  const travelRow = (classId: number) => (classId < 0 ? 0 : field(classId, MISSILE_FIELD.travelRow));
  const travel = (unitId: number, classId: number, row = travelRow(classId)): Sound => ({
    row,
    kind: "missile-travel",
    unitId,
    classId,
  });
  const hit = (unitId: number, classId: number, row: number): Sound => ({ row, kind: "missile-hit", unitId, classId });

  function start({ row, ...event }: Sound): void {
    if (row > 0) play(row, event);
  }
  const startIn = (ticks: number, sound: Sound, ofBoulder?: PendingSound["ofBoulder"]) =>
    pending.push({ sound, tick: now + ticks, ofBoulder });
  const playTravel = (id: number, classId: number) => start(travel(id, classId));

  const makers = createMissileMakers(rules, playTravel);
  const volcano = createVolcanoSounds(playTravel);

  function playPending(): void {
    const due = pending.filter(({ tick }) => tick <= now);
    pending = pending.filter(({ tick }) => tick > now);
    for (const { sound } of due) start(sound);
  }

  function soundTrail(missile: HeardEntity, known: LiveMissile): void {
    const { id, classId } = missile;
    const rolls = field(classId, MISSILE_FIELD.doFunction) === DO_BOULDER && entersNextSubtile(known.last, missile);
    if (rolls && onClient(id)) playTravel(id, field(classId, MISSILE_FIELD.subMissile1));
    known.last = missile;
  }

  function joinBlastRun({ id, classId }: HeardEntity): void {
    const run = blastRuns.get(classId);
    if (run && now - run.lastMissile <= BLAST_INTERVAL) run.lastMissile = now;
    else if (onClient(id)) blastRuns.set(classId, { firstId: id, nextBlast: now, lastMissile: now });
  }

  function soundBlastRuns(): void {
    for (const [classId, run] of blastRuns) {
      for (; run.nextBlast <= now; run.nextBlast += BLAST_INTERVAL) {
        if (run.nextBlast > run.lastMissile + BLAST_INTERVAL) blastRuns.delete(classId);
        else if (run.nextBlast === now) playTravel(run.firstId, classId);
      }
    }
  }

  /** Some missiles make a falling rock on the client, which explodes at the end of its range. */
  function soundRock({ id, classId }: HeardEntity): void {
    const rock = field(classId, MISSILE_FIELD.rock);
    if (rock < 0) return;
    playTravel(id, rock);
    startIn(field(rock, MISSILE_FIELD.range) - 1, travel(id, field(rock, MISSILE_FIELD.hitSubMissile1)));
  }

  function soundBirth(missile: HeardEntity): void {
    const { id, classId } = missile;
    const { mode, row, own } = rules.birth(classId);
    const audible = onClient(id);
    live.set(id, { classId, bornAt: now, own: own === 1 && audible, last: missile });
    if (mode === BIRTH.blastRun) {
      joinBlastRun(missile);
      return;
    }
    if (mode === BIRTH.volcano) volcano.erupt(id, audible);
    if (!audible) return;
    if (mode === BIRTH.atOnce) start(travel(id, classId, row));
    else if (mode === BIRTH.makersPick) makers.pick(missile);
    // The cast reaches the client a tick late.
    else if (mode > BIRTH.atOnce) startIn(1, travel(id, classId, row));
    soundRock(missile);
  }

  function soundMeteor(id: number, { classId, bornAt }: LiveMissile): void {
    if (field(classId, MISSILE_FIELD.doFunction) !== DO_METEOR) return;
    const lands = now - bornAt === field(classId, MISSILE_FIELD.parameter1);
    if (lands) start(hit(id, classId, field(classId, MISSILE_FIELD.progressRow)));
  }

  function releaseBoulder(id: number, emerging: number): void {
    const boulder = field(emerging, MISSILE_FIELD.hitSubMissile1);
    if (boulder < 0) return;
    playTravel(id, boulder);
    if (field(boulder, MISSILE_FIELD.doFunction) === DO_BOULDER) {
      const bounce = hit(id, boulder, field(boulder, MISSILE_FIELD.progressRow));
      const frames = bounceFrames(
        field(emerging, MISSILE_FIELD.hitParameter1),
        field(emerging, MISSILE_FIELD.hitParameter2),
        field(emerging, MISSILE_FIELD.hitParameter3),
      );
      for (const frame of frames) startIn(frame - 1, bounce, "bounce");
    }
    const burst = field(boulder, MISSILE_FIELD.range) - 2;
    for (const [kind, count] of BOULDER_DEBRIS) {
      const debris = field(boulder, kind);
      for (let i = 0; i < count; i++) startIn(burst, hit(id, debris, travelRow(debris)), "debris");
    }
  }

  /** A boulder that ends early bursts now and bounces no more. */
  function stopBoulder(): void {
    pending = pending
      .filter(({ ofBoulder }) => ofBoulder !== "bounce")
      .map((entry) => (entry.ofBoulder === "debris" ? { ...entry, tick: Math.min(entry.tick, now) } : entry));
  }

  function soundRemoval(id: number, { classId, bornAt, own }: LiveMissile): void {
    live.delete(id);
    if (field(classId, MISSILE_FIELD.hitFunction) === HIT_RELEASES_BOULDER) releaseBoulder(id, classId);
    if (field(classId, MISSILE_FIELD.clientBoulder) === 1) stopBoulder();
    const { row, monster, explosionRow } = rules.removal(classId, now - bornAt, own);
    if (monster === 1) startIn(MONSTER_IMPACT_DELAY, hit(id, classId, row));
    else start(hit(id, classId, row));
    if (explosionRow > 0) start(travel(id, field(classId, MISSILE_FIELD.explosion), explosionRow));
  }

  /** A piercing missile flies on, so its hits show only in the life that units lose. */
  function soundPiercingHits(units: readonly HeardEntity[], missiles: readonly HeardEntity[]): void {
    const before = lifeOfUnits;
    lifeOfUnits = new Map(
      units.flatMap(({ type, id, hp }) => (hp === undefined ? [] : [[`${type}:${id}`, hp] as const])),
    );
    const piercing = missiles.find(({ id, classId }) => field(classId, MISSILE_FIELD.pierces) === 1 && onClient(id));
    if (!piercing) return;
    const sound = hit(piercing.id, piercing.classId, field(piercing.classId, MISSILE_FIELD.hitRow));
    for (const [unit, hp] of lifeOfUnits) if (hp < (before.get(unit) ?? hp)) start(sound);
  }

  return (entities: readonly HeardEntity[], tick: number, births: readonly MissileBirth[] = []): void => {
    now = tick;
    const missiles = entities.filter(({ kind }) => kind === "missile");
    const listed = new Set(missiles.map(({ id }) => id));
    const flying = missiles.filter(({ id }) => live.has(id));
    const fresh = missiles.filter(({ id }) => !live.has(id));

    for (const { missileId: id, classId } of births) {
      if (!listed.has(id) && onClient(id)) start(travel(id, classId, rules.born(classId)));
    }
    playPending();
    makers.follow(missiles, tick);
    volcano.update(fresh, tick);
    for (const missile of flying) soundTrail(missile, live.get(missile.id)!);
    for (const missile of fresh) soundBirth(missile);
    soundBlastRuns();
    for (const { id } of flying) soundMeteor(id, live.get(id)!);
    for (const id of listedBefore) if (!listed.has(id)) soundRemoval(id, live.get(id)!);
    listedBefore = listed;
    soundPiercingHits(
      entities.filter(({ kind }) => kind !== "missile"),
      missiles,
    );
  };
}
