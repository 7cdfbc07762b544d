/**
 * Every export of the engine with its arguments and result, as types only. They check the page's calls, the stand-in
 * engine and the fake engine of tests. To add an export, add its signature to the file of its family in this folder.
 *
 * In a signature `bigint` is an address (0 is none), `string` a text, `out` a buffer of the caller's and `reserved` an
 * argument that always has the same value. The comment describes the result. "Missing" says what the page does when an
 * engine lacks the export: check `engine.has(name)` before calling such a one.
 */
import type { ConnectionExports } from "./connection.ts";
import type { DiagnosticExports } from "./diagnostics.ts";
import type { FileExports } from "./files.ts";
import type { JoinedHeroExports } from "./joined-hero.ts";
import type { JoinedWorldExports } from "./joined-world.ts";
import type { ScreenRuleExports } from "./screen-rules.ts";
import type { SessionExports } from "./session.ts";
import type { SessionHeroExports } from "./session-hero.ts";
import type { SessionWorldExports } from "./session-world.ts";
import type { SoundExports } from "./sounds.ts";

export interface EngineExports
  extends ConnectionExports,
    DiagnosticExports,
    FileExports,
    JoinedHeroExports,
    JoinedWorldExports,
    ScreenRuleExports,
    SessionExports,
    SessionHeroExports,
    SessionWorldExports,
    SoundExports {}

export type ExportName = keyof EngineExports;
export type ArgumentsOf<Name extends ExportName> = Parameters<EngineExports[Name]>;
export type ResultOf<Name extends ExportName> = ReturnType<EngineExports[Name]>;

/** The arguments before the last one, for helpers that pass the output buffer themselves. */
export type LeadingArgumentsOf<Name extends ExportName> =
  ArgumentsOf<Name> extends [...infer Leading, bigint] ? Leading : never;

/** The names of the exports that take these arguments and return this, for helpers that are given a name. */
export type ExportLike<Arguments extends unknown[], Result> = {
  [Name in ExportName]: [ArgumentsOf<Name>, ResultOf<Name>] extends [Arguments, Result] ? Name : never;
}[ExportName];

// biome-ignore lint/suspicious/noConfusingVoidType: matches the signatures that return nothing
export type NumberExport = ExportLike<unknown[], number | void>;
export type AddressExport = ExportLike<unknown[], bigint>;
export type TextExport = ExportLike<unknown[], string>;

/** The exports that write to a buffer, given as their last argument, and return a number. */
export type WritingExport = ExportLike<[...unknown[], bigint], number>;
