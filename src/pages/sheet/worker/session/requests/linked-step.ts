// What the page asks for may name other workbooks for the first time: their links are made in the same step.

import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { enterLinked, type TypedLink } from '#xlsx/edit/links/update-links.ts';
import { calculatedWorkbook } from '#xlsx/editor/calculated-workbook.ts';

/** The file of another workbook, which the page has read. */
export interface ReadLink {
  readonly address: string;
  readonly bytes: Uint8Array;
}

export interface LinkedStep {
  /** What Undo calls it. */
  readonly step: string;
  readonly links: readonly ReadLink[];
}

export const openedLinks = (links: readonly ReadLink[]): readonly TypedLink[] =>
  links.map(({ address, bytes }) => ({ address, source: calculatedWorkbook(bytes) }));

export function inLinkedStep<Answer>(
  { editor }: SheetSession,
  { step, links }: LinkedStep,
  run: () => Answer,
): Answer {
  return editor.transact(step, () => {
    let answer: Answer;
    enterLinked(editor, openedLinks(links), () => {
      answer = run();
    });
    return answer!;
  });
}
