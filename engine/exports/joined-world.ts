/** The client's state of a joined game: its act, its rooms and the ways out of them. */
import { REALM_WORLD_STATE } from "../../site/engine/records/joined-game.ts";
import { keptBlock } from "../memory.ts";
import type { Family } from "./exports.ts";

export const joinedWorldExports: Family = ({ memory, joined }) => {
  const worldBlock = keptBlock(memory);

  return {
    q9_realm_client_world_state() {
      const { hero, world, difficulty } = joined.client;
      if (!hero) return 0n;
      return worldBlock(
        REALM_WORLD_STATE.bytes({
          ...{ hasLoadAct: Number(world.act !== null), act: world.act ?? 0, mapSeed: world.mapSeed },
          ...{ area: world.townLevel, loadActCount: world.actsLoaded, difficulty },
          loadCompleteEvent: Number(world.loadComplete),
          unloadCompleteEvent: Number(world.unloadComplete),
          hasMapReveal: Number(world.lastReveal !== null),
          mapLevel: world.lastReveal?.level ?? 0,
          mapX: world.lastReveal?.x ?? 0,
          mapY: world.lastReveal?.y ?? 0,
          ...{ mapRevealCount: world.reveals, mapHideCount: world.hides, mapRevision: world.revision },
        }),
      );
    },
  };
};
