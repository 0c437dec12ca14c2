// What the fields of a merge ask the person who runs it: once, or for each record.
import { walk } from '#core/lossless/find.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { mergedCode, mergedText, writingOf } from '#docx/edit/merge/letters/merged-text.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';
import type { FieldCodePiece } from '#docx/model/run.ts';
import { fieldParts, hasSwitch, switchArgument } from '#docx/read/fields/field-code.ts';
import { MergeCursor, type Recipients } from './recipients.ts';

export interface Question {
  /** What the answer goes by. */
  readonly code: string;
  readonly prompt: string;
  /** The answer that the field suggests. */
  readonly usual: string;
  /** One answer holds for all records. */
  readonly isAskedOnce: boolean;
}

/** The questions for one record of a list, each once, in the order of the text; nothing for one that gets no letter. */
export function questionsFor(
  { tree, model }: WordEditingDocument,
  list: Recipients,
  row: number,
): readonly Question[] | undefined {
  const asking = walk(tree, 'p').filter(paragraph => walk(paragraph, 'instrText').length > 0);
  const record = {
    cursor: new MergeCursor(list, [row]),
    bookmarks: new Map<string, string>(),
    ...writingOf(model),
  };
  const found = new Map<string, Question>();
  const asked = new Set<string>();
  for (const item of asking.flatMap(paragraph => flattenInline(paragraph))) {
    const pieces = codePieces(item);
    if (!pieces) continue;
    const code = mergedCode(pieces, record).trim();
    const { name, args } = fieldParts(code);
    if (name === 'SET') mergedText(pieces, record);
    if (name === 'SKIPIF' && !names(pieces, asked) && mergedText(pieces, record)?.skips) return undefined;
    if (name !== 'ASK' && name !== 'FILLIN') continue;
    if (name === 'ASK') asked.add((args[0] ?? '').toLowerCase());
    const prompt = args[name === 'ASK' ? 1 : 0] ?? '';
    found.set(code, {
      code,
      prompt: prompt.startsWith('\\') ? '' : prompt,
      usual: switchArgument(args, 'd') ?? '',
      isAskedOnce: hasSwitch(args, 'o'),
    });
  }
  return [...found.values()];
}

/** Whether a field in the code takes up one of these bookmarks. */
const names = (pieces: readonly FieldCodePiece[], bookmarks: ReadonlySet<string>): boolean =>
  pieces.some(
    piece =>
      typeof piece !== 'string' &&
      (names(piece.code, bookmarks) ||
        piece.code.some(
          text =>
            typeof text === 'string' &&
            text
              .toLowerCase()
              .split(/\s+/)
              .some(word => bookmarks.has(word)),
        )),
  );
