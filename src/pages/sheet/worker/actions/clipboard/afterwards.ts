// What was just pasted or filled can still be had in another way: the last step is taken back and done anew.
import type { Done } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { PastedPart } from '#xlsx/edit/data/pasting/paste-special.ts';
import type { FilledPart } from '#xlsx/edit/data/series/fill.ts';
import type { FillWay } from '#xlsx/edit/data/series/fill-series.ts';
import type { SeriesKind } from '#xlsx/edit/data/series/series.ts';
import type { Range } from '#xlsx/model/address.ts';

export interface FilledWay {
  readonly way?: FillWay;
  readonly part?: FilledPart;
  readonly by?: SeriesKind;
}

/** The ways to choose from, by what was done. */
export interface OtherWays {
  readonly cells: { readonly part: PastedPart; readonly transpose?: true; readonly widths?: true };
  readonly table: { readonly plain: boolean };
  readonly fill: FilledWay;
  /** As `fill`, for dates. */
  readonly dates: FilledWay;
  /** Written next to a table, the cells belong to it. */
  readonly growth: { readonly none: true };
  /** The formula that was written fills its column of a table. */
  readonly column: { readonly none: true };
}

export type Afterwards = {
  readonly [Kind in keyof OtherWays]: {
    readonly kind: Kind;
    /** The cells that were written. */
    readonly range: Range;
    readonly sheet: number;
    again(way: OtherWays[Kind]): Done;
  };
}[keyof OtherWays];

/** Nothing happens when something else was done meanwhile. */
export function doOtherwise<Kind extends keyof OtherWays>(
  session: { readonly afterwards: Afterwards | undefined; undo(): void },
  kind: Kind,
  way: OtherWays[Kind],
): Done {
  const { afterwards } = session;
  if (afterwards?.kind !== kind) return undefined;
  session.undo();
  return (afterwards.again as (chosen: OtherWays[Kind]) => Done)(way);
}

interface Asking {
  question: { readonly go: () => Done } | undefined;
  readonly options: { readonly changed: () => void };
}

/** Does what waited for an answer, or leaves it. */
export function answerQuestion(session: Asking, agreed: boolean): Done {
  const { question, options } = session;
  session.question = undefined;
  options.changed();
  return agreed ? question?.go() : undefined;
}
