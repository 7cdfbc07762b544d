/** The file transfer: one request, one reply. The only file is the terms of use. */
import type { WebSocket } from "ws";
import { FILE_REPLY, FILE_REQUEST } from "../../site/engine/packets/chat-messages.ts";
import { stringBytes } from "../../site/engine/packets/message.ts";
import { joinBytes, viewOf } from "../../site/lib/record.ts";
import { type FrameReader, send } from "../connection.ts";
import { TERMS, TERMS_FILE } from "../names.ts";

const LENGTH_BYTES = 2;
const BYTE_ORDER_MARK = "\ufeff";

export const fileTransfer = (socket: WebSocket): FrameReader => ({
  measure: (bytes) => (bytes.length < LENGTH_BYTES ? 0 : viewOf(bytes).getUint16(0, true) || -1),
  handle(frame) {
    if (FILE_REQUEST.read(frame)?.name === TERMS_FILE) {
      const name = stringBytes(TERMS_FILE);
      const file = Buffer.from(BYTE_ORDER_MARK + TERMS, "utf16le");
      const header = FILE_REPLY.bytes({ headerSize: FILE_REPLY.size + name.length, size: file.length });
      send(socket, joinBytes([header, name, file]));
    }
    socket.close();
  },
});
