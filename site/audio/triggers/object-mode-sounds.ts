/** The sound table rows of map objects, by object class. The game's data tables don't hold them. */
import { OBJECT_MODE } from "../../engine/values.ts";

/** A value and the classes that have it, written as numbers and ranges: "1 3 485-487". */
type Entry<T> = readonly [value: T, ...classes: string[]];

function classesIn(list: string): number[] {
  return list.split(" ").flatMap((range) => {
    const [first = 0, last = first] = range.split("-").map(Number);
    return Array.from({ length: last - first + 1 }, (_, i) => first + i);
  });
}

const byClass = <T>(entries: readonly Entry<T>[]): ReadonlyMap<number, T> =>
  new Map(entries.flatMap(([value, ...lists]) => lists.flatMap(classesIn).map((id) => [id, value] as const)));

type ModeName = keyof typeof OBJECT_MODE;
const MODE_NAMES = Object.keys(OBJECT_MODE) as ModeName[];

const MODE_ROWS: readonly Entry<Partial<Record<ModeName, number>>>[] = [
  [{ OP: 2545 }, "1 3 50 51 53 79 89 284 365 485-487 524-526 529-534"],
  [{ OP: 2604 }, "2 83 86 184 190 191 197 199 200 277 279 303 325"],
  [{ OP: 2636 }, "4 9 52 94 95 142 143 443-445 467-471"],
  [{ ON: 2547 }, "5 6"],
  [{ OP: 2645 }, "7 46 518 535"],
  [{ OP: 2632 }, "8 193 357"],
  [{ OP: 2534 }, "11 454"],
  [{ NU: 2564, ON: 2563 }, "13 14 290-293"],
  [{ NU: 2569, ON: 2568 }, "15 16 62-64 74 75 294 295"],
  [{ OP: 4 }, "17-22"],
  [{ NU: 2560, ON: 2559 }, "23-25 47"],
  [{ OP: 2584, S1: 2585 }, "26"],
  [{ NU: 2569, OP: 2568 }, "27"],
  [{ OP: 2593 }, "28"],
  [{ OP: 2554 }, "54-56 154 158 171 270-272 314-318 326 363 477"],
  [{ OP: 2552 }, "57 58 178"],
  [{ OP: 2633 }, "59 60 321 377 565 566"],
  [{ S4: 418 }, "61"],
  [
    { OP: 2603 },
    "77 84 85 93 96 109 120 164-168 170 172 173 202 206 236 249 275",
    "276 278 280 281 301 302 319 320 343 344 414 415 421-423 427 428 464",
    "465 472 479 483 484 488 491 492 495 497 499 503 509 512 520-522",
  ],
  [{ OP: 2547 }, "87 88 139 144 147 148 181 240 329-336 371 375 387-391 397 405-407 501 502 505"],
  [{ NU: 2567, OP: 2567 }, "91 92 98 99 207"],
  [{ OP: 2605 }, "97"],
  [{ OP: 2558 }, "100 153"],
  [{ ON: 2533 }, "104 105 550 551"],
  [{ ON: 2643 }, "106 107 548 549"],
  [{ ON: 2594 }, "108"],
  [{ S1: 525 }, "110"],
  [{ OP: 2644, ON: 2644 }, "111 113 115 130 132 137 138 322 426 493 498 513 519"],
  [{ S1: 526 }, "112"],
  [{ S1: 528 }, "114"],
  [{ OP: 2610 }, "116"],
  [{ OP: 2642 }, "119 145 156 157 189 237 238 288 323 324 398 402 429 494 496 511 539"],
  [{ OP: 2606 }, "123 133 163 226 231 299 300"],
  [{ OP: 2607 }, "124 232"],
  [{ OP: 2619 }, "125 222"],
  [{ OP: 2612 }, "126 225 372"],
  [{ OP: 2621 }, "127"],
  [{ OP: 2620 }, "128"],
  [{ OP: 2565, S1: 2565 }, "129"],
  [{ ON: 46 }, "131"],
  [{ OP: 2546 }, "140 141 146 176 177 183 198 241-243 413 504"],
  [{ OP: 2630 }, "149"],
  [{ OP: 2629 }, "155 159"],
  [{ OP: 1786 }, "169"],
  [{ OP: 2628 }, "174 175"],
  [{ ON: 2542 }, "179 180"],
  [{ OP: 2548 }, "182 354-356 455 466"],
  [{ OP: 2622 }, "185 205 463 516 517"],
  [{ OP: 2623 }, "186"],
  [{ OP: 2624 }, "187"],
  [{ OP: 2625 }, "188"],
  [{ OP: 2617 }, "194 195 366 386"],
  [{ OP: 2635 }, "196 261"],
  [{ OP: 2626 }, "203"],
  [{ OP: 2627 }, "204"],
  [{ OP: 2535 }, "208 209"],
  [{ OP: 2549 }, "223 224"],
  [{ OP: 2566, S1: 2566 }, "228-230 234 235"],
  [{ OP: 2618 }, "233"],
  [{ OP: 2596 }, "244 246"],
  [{ OP: 2540 }, "247 248 289"],
  [{ OP: 407 }, "250"],
  [{ OP: 2579 }, "259 373 399"],
  [{ OP: 2608 }, "260"],
  [{ OP: 2590 }, "266"],
  [{ OP: 2556 }, "298"],
  [{ OP: 2543 }, "341"],
  [{ OP: 2561 }, "342"],
  [{ OP: 2600 }, "360 430 432 433 541 544"],
  [{ OP: 2570 }, "362"],
  [{ OP: 2571 }, "364"],
  [{ OP: 2601 }, "367"],
  [{ OP: 1981, S3: 1981 }, "369 380 381 383 384"],
  [{ OP: 34 }, "376"],
  [{ OP: 2555 }, "392-396"],
  [{ OP: 2657, S3: 2657 }, "416 500"],
  [{ OP: 2655 }, "418 419"],
  [{ OP: 2663 }, "420 431"],
  [{ OP: 2651 }, "424 425"],
  [{ OP: 2653 }, "448"],
  [{ OP: 2662 }, "449"],
  [{ S1: 30 }, "474-476"],
  [{ OP: 2652 }, "508"],
  [{ OP: 2658 }, "540"],
  [{ OP: 2659 }, "545 556"],
  [{ OP: 2650 }, "547"],
];

/** The row of entering each mode, indexed by mode; 0 for none. */
export const OBJECT_MODE_SOUNDS = byClass<readonly number[]>(
  MODE_ROWS.map(([rows, ...classes]) => [MODE_NAMES.map((mode) => rows[mode] ?? 0), ...classes]),
);

/** These classes are silent when they go back to an earlier mode. */
export const SHARED_ROW_CLASSES: ReadonlySet<number> = new Set([
  111, 113, 115, 130, 132, 137, 138, 322, 426, 493, 498, 513, 519,
]);

export const ANY_MODE = 8;
const { NU, OP, ON, S2 } = OBJECT_MODE;

/** An object that comes into sight plays the first of these rows whose mode it is in. */
export const OBJECT_SELECT_SOUNDS = byClass<readonly { readonly row: number; readonly mode: number }[]>([
  [[{ row: 2573, mode: ANY_MODE }], "12"],
  [[{ row: 2574, mode: ANY_MODE }], "29 345-347 400 403 408 434 439 553"],
  [
    [{ row: 2578, mode: ANY_MODE }],
    "37 38 48 49 101 102 117 273 283 285-287 296 297 327 328 370 409",
    "411 412 435-438 480-482 489 490 514 515 527 528 536 537 552 554 559",
  ],
  [
    [
      { row: 2574, mode: OP },
      { row: 2574, mode: ON },
    ],
    "39",
  ],
  [[{ row: 2599, mode: ANY_MODE }], "65 66"],
  [[{ row: 2541, mode: ANY_MODE }], "82"],
  [[{ row: 2583, mode: ANY_MODE }], "103"],
  [[{ row: 2611, mode: NU }], "116"],
  [[{ row: 49, mode: OP }], "131"],
  [[{ row: 45, mode: ON }], "149"],
  [[{ row: 45, mode: ANY_MODE }], "152"],
  [[{ row: 2576, mode: ANY_MODE }], "160-162 560"],
  [[{ row: 2631, mode: ANY_MODE }], "192 304-306"],
  [[{ row: 2544, mode: ANY_MODE }], "212"],
  [[{ row: 2574, mode: ON }], "239"],
  [[{ row: 2574, mode: NU }], "245"],
  [
    [
      { row: 2586, mode: OP },
      { row: 2586, mode: ON },
    ],
    "252",
  ],
  [[{ row: 2557, mode: ON }], "298"],
  [[{ row: 2532, mode: ANY_MODE }], "307-313"],
  [[{ row: 2562, mode: ON }], "342"],
  [[{ row: 2575, mode: ANY_MODE }], "358 359"],
  [[{ row: 2572, mode: NU }], "364"],
  [[{ row: 667, mode: ANY_MODE }], "404"],
  [
    [
      { row: 2656, mode: OP },
      { row: 2656, mode: NU },
    ],
    "451",
  ],
  [[{ row: 2555, mode: S2 }], "474-476"],
  [
    [
      { row: 2661, mode: OP },
      { row: 2661, mode: ON },
    ],
    "563",
  ],
  [[{ row: 2654, mode: OP }], "564"],
]);
