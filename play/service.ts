/** Runs the online service for this machine, with a computer-controlled player in it: `npm run service -- --port 8090`. */
import { parseArgs } from "node:util";
import { sampleGameData } from "../engine/testing/sample-game.ts";
import { COMPANION, sendCompanion } from "../service/companion.ts";
import { startService } from "../service/service.ts";

const { values } = parseArgs({
  options: {
    port: { type: "string", default: "8090" },
    // The origins that may connect: by default, those of `npm start`.
    page: { type: "string", multiple: true, default: ["http://127.0.0.1:8080", "http://localhost:8080"] },
  },
});

const data = await sampleGameData();
const [origin = ""] = values.page;
try {
  const { address } = await startService({ data, port: Number(values.port), origins: values.page });
  console.log(`The game server is at ${address}q9gs`);
  await sendCompanion({ url: `${address}q9gs`, origin, data });
  console.log(`${COMPANION} waits there in the town`);
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") throw error;
  console.error(`Port ${values.port} is taken: choose another with --port.`);
  process.exitCode = 1;
}
