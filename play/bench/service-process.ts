/** A service in a process of its own, for a benchmark whose clients must not share its time. */
import { startTestService } from "../../service/testing/test-service.ts";

const service = await startTestService();
process.on("message", (name: string) => process.send?.(service.ticketFor(name, 0)));
process.once("disconnect", () => {
  service.stop();
  process.exit();
});
process.send?.(service.address);
