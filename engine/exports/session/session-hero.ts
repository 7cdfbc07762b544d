/** Exports for the hero of the local game: his position, stats and skill hotkeys. */
import { STAT } from "../../../site/engine/packets/server-packets.ts";
import {
  ADVANCEMENT_BLOCK,
  CHARACTER_SCREEN_VALUES,
  HUD_ORB_VALUES,
  Q9_SESSION_MOTION,
  Q9_SESSION_PLAYER_COORDS,
  Q9_SESSION_RESOURCES,
} from "../../../site/engine/records/session-hero.ts";
import { isDeadPlayerMode } from "../../../site/engine/values.ts";
import { keptRecords, writeRecords } from "../../memory.ts";
import { derivedStat, stat, subtile } from "../../server/game.ts";
import { weaponInHand } from "../../server/items/inventory.ts";
import type { EngineContext, Exports } from "../exports.ts";
import { characterScreen } from "../joined/joined-hero.ts";
import { precise } from "../joined/joined-units.ts";

/** Hit classes of weapons, by the number that the page has for them. */
const WEAPON_CLASSES = [
  ...["hth", "bow", "1hs", "1ht", "stf", "2hs", "2ht"],
  ...["xbw", "1js", "1jt", "1ss", "1st", "ht1", "ht2"],
];
const BARE_HANDS = 0;

export const sessionHeroExports = ({ memory, data, local, joined }: EngineContext): Exports => {
  const coords = keptRecords(memory, Q9_SESSION_PLAYER_COORDS);
  const motion = keptRecords(memory, Q9_SESSION_MOTION);
  const advancement = keptRecords(memory, ADVANCEMENT_BLOCK);
  const resources = keptRecords(memory, Q9_SESSION_RESOURCES);
  const hero = () => local.session?.hero;
  const told = (id: number) => {
    const session = hero();
    return session ? derivedStat(session, id) : 0;
  };

  const weapon = () => local.session && weaponInHand(local.session.server.game, local.session.hero);

  return {
    q9_session_player_level: () => hero()?.room?.level ?? 0,
    q9_session_snapshot_level: () => hero()?.room?.level ?? 0,
    q9_session_player_x() {
      const session = hero();
      return session ? subtile(session).x : 0;
    },
    q9_session_player_y() {
      const session = hero();
      return session ? subtile(session).y : 0;
    },
    q9_session_player_coords() {
      const session = hero();
      return session ? coords(precise(session.at)) : 0n;
    },
    q9_session_motion() {
      const session = hero();
      if (!session) return 0n;
      const { mode, direction, walk, playerClass } = session;
      const { length, step } = joined.client.staticData.playerPace(playerClass, mode);
      const { tick } = (local.session as NonNullable<typeof local.session>).server.game;
      return motion({
        direction,
        moving: walk !== null,
        seqMode: mode,
        framePrecise: length === 0 ? 0 : (tick * step) % length,
        frameCountPrecise: length,
      });
    },

    q9_session_player_weapon_class_id_for_presentation_mode(mode) {
      // The fallen drop whatever they held.
      const code = isDeadPlayerMode(mode) ? undefined : weapon()?.bits.code;
      const weapons = data.table("weapons");
      const name = code === undefined ? "" : weapons.text(weapons.find("code", code), "wclass");
      return Math.max(BARE_HANDS, WEAPON_CLASSES.indexOf(name));
    },
    q9_session_left_hand_weapon: () => weapon()?.guid ?? 0,

    q9_session_player_stat: told,
    q9_session_player_gold: () => told(STAT.gold),
    q9_session_player_has_state(state) {
      const name = data.rows.states.find(({ id }) => id === state)?.name;
      return Number(name !== undefined && hero()?.states.has(name) === true);
    },
    q9_session_run_state: () => Number(local.runs),
    q9_session_toggle_run(on) {
      local.runs = on !== 0;
      return 1;
    },

    q9_session_advancement() {
      const session = hero();
      if (!session) return 0n;
      const own = (id: number) => stat(session, id);
      return advancement({
        level: own(STAT.level),
        experience: own(STAT.experience),
        nextExperience: data.rows.experience[own(STAT.level)] ?? 0,
        statPoints: own(STAT.statPoints),
        skillPoints: own(STAT.skillPoints),
        strength: own(STAT.strength),
        energy: own(STAT.energy),
        dexterity: own(STAT.dexterity),
        vitality: own(STAT.vitality),
      });
    },
    q9_session_level_threshold: () => data.rows.experience[told(STAT.level) - 1] ?? 0,

    q9_session_resources: () =>
      hero()
        ? resources({
            hp: told(STAT.life),
            hpMax: told(STAT.lifeMax),
            mana: told(STAT.mana),
            manaMax: told(STAT.manaMax),
          })
        : 0n,
    q9_session_hud_orbs: (out) =>
      hero()
        ? writeRecords(memory, out, HUD_ORB_VALUES, [
            {
              life: told(STAT.life),
              lifeMax: told(STAT.lifeMax),
              mana: told(STAT.mana),
              manaMax: told(STAT.manaMax),
              stamina: told(STAT.stamina),
              staminaMax: told(STAT.staminaMax),
            },
          ])
        : 0,
    q9_session_character_screen: (out) =>
      hero() ? writeRecords(memory, out, CHARACTER_SCREEN_VALUES, [characterScreen(told, data.rows.experience)]) : 0,
    q9_session_character_stamina_base() {
      const session = hero();
      return session ? stat(session, STAT.staminaMax) >> 8 : 0;
    },
  };
};
