/** Downloads the terms of service from the chat server, over its file transfer protocol on a connection of its own. */
import { FILE_REPLY, FILE_REQUEST, PRODUCT_TAG, SKRN_SELECTOR } from "../../engine/packets/chat-messages.ts";
import { beforeNul } from "../../engine/packets/message.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { joinBytes, viewOf } from "../../lib/record.ts";
import { fromLatin1, latin1 } from "../../lib/tables.ts";
import { transportFailure } from "../failure.ts";
import type { Timer, Timers } from "../timers.ts";
import { closeQuietly, sendQuietly, type Transport } from "../transport.ts";

const SKFTP_PROTOCOL = SKRN_SELECTOR.fileTransfer;
/** A reply header of this size or more is refused. */
const SKFTP_HEADER_MAX = 0x100;
/** A longer file is refused; laying out its text would hold the page up. */
const LONGEST_TERMS = 256 * 1024;
/** The longest wait for the next bytes. */
export const SKFTP_RECV_MS = 15_000;
const SKFTP_CONNECT_TRIES = 4;
const SKFTP_RETRY_MS = 1000;

const VERSION = 0x0100;
/** "IX86" in wire order. */
const PLATFORM = "68XI";
const BYTE_ORDER_MARK = Object.freeze({ littleEndian: 0xfeff, bigEndian: 0xfffe });

export interface SkftpReply {
  readonly headerSize: number;
  readonly size: number;
  readonly bannerId: number;
  readonly bannerExt: number;
  readonly fileTime: bigint;
  readonly name: string;
  readonly data: Uint8Array;
}

export interface DownloadOptions extends Timers {
  readonly recvMs?: number;
  readonly tries?: number;
  readonly retryMs?: number;
}

const termsFileName = (country = "USA"): string => `tos-unicode_${country}.txt`;

/** `dial` opens a new connection to the chat server. Every failure has `transport` set, unless the signal ended it. */
export async function fetchTermsOfService(
  dial: () => Transport,
  {
    country,
    signal = new AbortController().signal,
    ...options
  }: DownloadOptions & { readonly country?: string; readonly signal?: AbortSignal } = {},
): Promise<string> {
  return decodeTermsText((await skftpDownload(dial, signal, termsFileName(country), options)).data);
}

async function skftpDownload(
  dial: () => Transport,
  signal: AbortSignal,
  name: string,
  options: DownloadOptions,
): Promise<SkftpReply> {
  const transport = await connect(dial, signal, options);
  try {
    return await unlessAborted(signal, receiveFile(transport, name, options));
  } finally {
    closeQuietly(transport);
  }
}

async function connect(
  dial: () => Transport,
  signal: AbortSignal,
  {
    tries = SKFTP_CONNECT_TRIES,
    retryMs = SKFTP_RETRY_MS,
    setTimer = setTimeout,
    clearTimer = clearTimeout,
  }: DownloadOptions,
): Promise<Transport> {
  for (let attempt = 1; ; attempt++) {
    let transport: Transport | undefined;
    try {
      transport = dial();
      await unlessAborted(signal, transport.ready());
      return transport;
    } catch {
      closeQuietly(transport);
    }
    if (attempt >= tries) throw transportFailure("the file transfer connection could not open");
    let timer: Timer | undefined;
    const retry = new Promise<void>((resolve) => {
      timer = setTimer(resolve, retryMs);
    });
    await unlessAborted(signal, retry).finally(() => clearTimer(timer));
  }
}

function receiveFile(
  transport: Transport,
  name: string,
  { recvMs = SKFTP_RECV_MS, setTimer = setTimeout, clearTimer = clearTimeout }: DownloadOptions,
): Promise<SkftpReply> {
  return new Promise((resolve, reject) => {
    let received: Uint8Array = new Uint8Array(0);
    let timer: Timer | undefined;
    let settled = false;

    const settle = (outcome: SkftpReply | Error) => {
      settled = true;
      clearTimer(timer);
      if (outcome instanceof Error) reject(transportFailure(outcome.message));
      else resolve(outcome);
    };
    const restartTimeout = () => {
      clearTimer(timer);
      timer = setTimer(() => settle(new Error("the file transfer timed out")), recvMs);
    };

    restartTimeout();
    transport.onClose(() => settle(new Error("the file transfer connection closed")));
    transport.onData((bytes) => {
      if (settled) return;
      received = joinBytes([received, bytes]);
      try {
        const reply = parseSkftpReply(received);
        if (reply) settle(reply);
        else restartTimeout();
      } catch (error) {
        settle(error as Error);
      }
    });
    const sent = sendQuietly(transport, [SKFTP_PROTOCOL]) && sendQuietly(transport, skftpRequest(name));
    if (!sent) settle(new Error("the file transfer request could not be sent"));
  });
}

function skftpRequest(name: string, { startPos = 0, fileTime = 0n } = {}): Uint8Array {
  const head = FILE_REQUEST.compose({
    length: FILE_REQUEST.headSize + name.length + 1,
    version: VERSION,
    platform: PLATFORM,
    product: PRODUCT_TAG.base,
    startPos,
    fileTimeLow: Number(BigInt.asUintN(32, fileTime)),
    fileTimeHigh: Number(fileTime >> 32n),
  }).subarray(0, FILE_REQUEST.headSize);
  return joinBytes([head, fromLatin1(`${name}\0`)]);
}

/** Null until the whole reply is there. Throws as soon as one of its sizes is known to be impossible. */
function parseSkftpReply(bytes: Uint8Array): SkftpReply | null {
  const sizeField = FILE_REPLY.fields.headerSize;
  if (bytes.length < sizeField.size) return null;
  const headerSize = sizeField.get(viewOf(bytes), sizeField.offset);
  if (headerSize < FILE_REPLY.size || headerSize >= SKFTP_HEADER_MAX) {
    throw new Error(`file transfer header of ${headerSize} bytes`);
  }
  if (bytes.length < headerSize) return null;

  const { fileTimeLow, fileTimeHigh, ...header } = FILE_REPLY.read(viewOf(bytes));
  if (header.size > LONGEST_TERMS) throw new Error(`file transfer of ${header.size} bytes`);
  if (bytes.length < headerSize + header.size) return null;
  return {
    ...header,
    fileTime: (BigInt(fileTimeHigh) << 32n) | BigInt(fileTimeLow),
    name: latin1(beforeNul(bytes.subarray(FILE_REPLY.size, headerSize))),
    data: bytes.slice(headerSize, headerSize + header.size),
  };
}

/** UTF-16 after a byte order mark; otherwise one byte a character, up to a NUL. */
export function decodeTermsText(data: Uint8Array | null | undefined): string {
  if (!data || data.length <= 2) return "";
  const view = viewOf(data);
  const mark = view.getUint16(0, true);
  const littleEndian = mark === BYTE_ORDER_MARK.littleEndian;
  if (!littleEndian && mark !== BYTE_ORDER_MARK.bigEndian) return latin1(beforeNul(data));

  let text = "";
  for (let at = 2; at + 2 <= data.length; at += 2) text += String.fromCharCode(view.getUint16(at, littleEndian));
  return text;
}
