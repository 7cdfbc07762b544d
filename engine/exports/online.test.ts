import assert from "node:assert/strict";
import { test } from "node:test";
import { passwordHash, passwordProof } from "../../site/engine/password-hash.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { bindEngineProtocol } from "../../site/online/protocol/engine-protocol.ts";
import { bytes } from "../../site/online/testing/scripted-peer.ts";
import { engineWithArchives } from "../testing/engine.ts";

test("the composed messages reach the page as the service reads them", () => {
  const protocol = bindEngineProtocol(engineWithArchives().module);
  assert.deepEqual(protocol.skrnAuthInfo("Q9XP").subarray(0, 4), bytes("'PX9Q'"));
  assert.deepEqual(
    protocol.skrnLogon({ clientToken: 1, serverToken: 2, account: "Jon", password: "Sesame" }),
    joinBytes([bytes("01000000 02000000"), passwordProof(1, 2, passwordHash("sesame")), bytes("'Jon' 00")]),
  );

  const handoff = Uint8Array.from({ length: 80 }, (_, i) => 200 - i);
  assert.deepEqual(protocol.mcpStartup(handoff), joinBytes([handoff.subarray(0, 16), handoff.subarray(24, 72)]));
  const game = { requestId: 2, name: "G", password: "Pw", description: "hi", difficulty: 0x1000, maxPlayers: 4 };
  assert.deepEqual(protocol.mcpCreateGame(game), bytes("0200 00100000 04 ff 'G' 00 'Pw' 00 'hi' 00"));
  assert.deepEqual(protocol.mcpFrame(4, protocol.mcpJoinGame(game)), bytes("0a00 04 0200 'G' 00 'Pw' 00"));
});
