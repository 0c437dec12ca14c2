// The columns that letters ask for, and their list doesn't have: it may have got other headings.
import { first, walkShared } from '#core/lossless/find.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { mergedStories } from '#docx/edit/merge/preview-record.ts';
import { MergeCursor, type Recipients } from '#docx/edit/merge/recipients.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { FieldCodePiece } from '#docx/model/run.ts';
import { fieldParts } from '#docx/read/fields/field-code.ts';

/** Each once, in the order of the text. */
export function missingColumns(model: WordDocumentModel, list: Recipients): readonly string[] {
  const cursor = new MergeCursor(list);
  const parts = new Set(mergedStories(model).map(({ part }) => part));
  const asked = [...parts]
    .flatMap(part => walkShared(first(storedTree(model.package, part))!, 'p'))
    .flatMap(paragraph => flattenInline(paragraph))
    .flatMap(item => columnsIn(codePieces(item) ?? []));
  return [...new Set(asked)].filter(column => cursor.value(column) === undefined);
}

/** Those of a field, and of the fields in its code. */
function columnsIn(pieces: readonly FieldCodePiece[]): readonly string[] {
  const inner = pieces.flatMap(piece => (typeof piece === 'string' ? [] : columnsIn(piece.code)));
  const [code] = pieces;
  if (typeof code !== 'string' || pieces.length > 1) return inner;
  const { name, args } = fieldParts(code);
  return name === 'MERGEFIELD' && args[0] ? [args[0]] : inner;
}
