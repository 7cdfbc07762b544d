/** Exports for the local game's level: its shape, its weather, and the tiles and light around the hero. */
import { LEVEL_RECT } from "../../../site/engine/records/terrain.ts";
import { ambientLight, HERO_RADIUS, lightAround } from "../../client/level-light.ts";
import type { LaidTiles } from "../../client/tiles.ts";
import { keptBlock, keptRecords } from "../../memory.ts";
import { roomsNear } from "../../server/visibility.ts";
import type { EngineContext, Exports } from "../exports.ts";
import { pickedFile } from "../joined/joined-world.ts";
import { writeFileList } from "../map.ts";

const NO_LIST = -1;
const DRY = -1;

export const sessionTerrainExports = ({ memory, data, local, joined }: EngineContext): Exports => {
  const blocks = { tiles: keptBlock(memory), entries: keptBlock(memory), coordLists: keptBlock(memory) };
  const lightBlock = keptBlock(memory);
  const levelRect = keptRecords(memory, LEVEL_RECT);
  let laid: LaidTiles | undefined;
  let laidFor = "";

  /** The same bytes for as long as the hero sees the same rooms. */
  function tiles(): LaidTiles | undefined {
    const { hero, server } = local.session ?? {};
    if (!server || !hero?.room) return undefined;
    const layer = joined.client.staticData.tiles;
    const wanted = `${local.made}:${local.reach}:${hero.room.key}:${layer.liftedRoofAt(hero.at)}`;
    if (wanted !== laidFor) {
      const rooms = roomsNear(server.game, hero).map(({ key }) => key);
      laid = layer.lay(rooms, hero.at);
      laidFor = wanted;
    }
    return laid;
  }
  const block = (part: keyof typeof blocks) => {
    const shown = tiles();
    return shown && shown.count > 0 ? blocks[part](shown[part]) : 0n;
  };
  const levelNumber = (column: string) => {
    const levels = data.table("Levels");
    return levels.number(levels.find("Id", String(local.session?.hero.room?.level)), column);
  };

  return {
    q9_session_tile_count: () => tiles()?.count ?? 0,
    q9_session_tiles: () => block("tiles"),
    q9_session_tile_entries: () => block("entries"),
    q9_session_tile_coordlists: () => block("coordLists"),
    q9_session_player_coordlist() {
      const hero = local.session?.hero;
      return hero ? joined.client.staticData.tiles.houseAt(hero.at) : NO_LIST;
    },
    q9_session_level_tile_files: (out, capacity) => writeFileList(memory, out, capacity, tiles()?.files ?? []),

    q9_session_lightmap() {
      const { hero, server } = local.session ?? {};
      if (!server || !hero?.room) return 0n;
      const ambient = ambientLight(levelNumber("LevelType"), server.game.tick);
      const lamp = { guid: hero.guid, at: hero.at, radius: HERO_RADIUS };
      return lightBlock(lightAround(hero.at, ambient, [lamp], server.game.ground));
    },
    q9_session_level_type: () => levelNumber("LevelType"),
    q9_session_level_rect(id) {
      const level = local.session?.server.game.ground.levels.get(id);
      return level ? levelRect({ x: level.x, y: level.y, w: level.width, h: level.height }) : 0n;
    },
    q9_session_level_picked_file: pickedFile,
    q9_session_level_rain: () => (local.session ? levelNumber("Rain") : DRY),

    q9_session_walkable: (x, y) => Number(local.session?.server.game.ground.isBlocked(x, y) === false),
    q9_session_move_reason: () => 0,
  };
};
