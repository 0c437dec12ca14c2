// Pictures that letters show from files which their list names, one for each recipient.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { MergeCursor, type Recipients } from '#docx/edit/merge/recipients.ts';
import { pictureRun } from '#docx/edit/objects/pictures/new-picture.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { lineWidthAt, textHeightAt } from '#docx/edit/tables/grid/text-width.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import type { NewPicture } from '#docx/model/new-content.ts';
import { type FieldCodePiece, OBJECT_CHARACTER } from '#docx/model/run.ts';
import { fieldParts, firstArgument } from '#docx/read/fields/field-code.ts';
import { flatCode } from '#docx/read/fields/values/flat-code.ts';
import { isMergeField, type MergedRecord, mergedCode, writingOf } from './merged-text.ts';

/** The files that fields of the text take pictures from, each once. */
export const picturesNamed = (document: WordEditingDocument): readonly string[] => [
  ...new Set(
    pictureParagraphs(document).flatMap(at =>
      flattenInline(document.paragraph(at)!.node).flatMap(item => fileOf(item) ?? []),
    ),
  ),
];

/** The pictures come into the place of the fields that name their files; fields for which there is none stay. */
export const putNamedPictures =
  (pictures: ReadonlyMap<string, NewPicture>): WordCommand =>
  edit => {
    let at = 0;
    for (const paragraph of pictureParagraphs(edit.document)) {
      const room = roomForPicture(edit.document, paragraph);
      const node = edit.paragraph(paragraph);
      const items = flattenInline(node).map((item): InlineItem => {
        const picture = pictures.get(fileOf(item) ?? '');
        if (!picture) return item;
        const run = pictureRun(edit, picture, { ...room, at: at++ });
        return { node: run, wrappers: item.wrappers, text: OBJECT_CHARACTER };
      });
      rebuildInline(node, items, edit.nextId);
    }
    return undefined;
  };

/** The files that the letters to all these people take pictures from, each once. */
export function picturesForAll(document: WordEditingDocument, { list, records }: People): readonly string[] {
  const items = pictureParagraphs(document).flatMap(at => flattenInline(document.paragraph(at)!.node));
  const codes = items.map(codePieces).filter(pieces => pieces !== undefined);
  const writing = writingOf(document.model);
  const files = records.flatMap((_, position) => {
    const cursor = new MergeCursor(list, records, position);
    return codes.flatMap(pieces => mergedPicture(pieces, { ...writing, cursor, bookmarks: new Map() }) ?? []);
  });
  return [...new Set(files)];
}

interface People {
  readonly list: Recipients;
  readonly records: readonly number[];
}

/** The file whose picture a field shows for the record; nothing for other fields, and for pictures that all letters share. */
export const mergedPicture = (pieces: readonly FieldCodePiece[], record: MergedRecord): string | undefined =>
  showsMergedPicture(pieces) ? fileIn(mergedCode(pieces, record)) : undefined;

export const showsMergedPicture = (pieces: readonly FieldCodePiece[]): boolean =>
  /^\s*INCLUDEPICTURE\b/i.test(String(pieces[0])) && isMergeField(pieces);

const pictureParagraphs = ({ paragraphs }: WordEditingDocument): readonly number[] =>
  paragraphs.flatMap(({ node }, at) => (namesPictures(node) ? [at] : []));

export const namesPictures = (paragraph: LosslessNode): boolean =>
  walkShared(paragraph, 'instrText').some(code => /INCLUDEPICTURE/i.test(textContent(code)));

function fileOf(item: InlineItem): string | undefined {
  const pieces = codePieces(item);
  return pieces && fileIn(flatCode(pieces, ({ result }) => result));
}

function fileIn(code: string): string | undefined {
  const { name, args } = fieldParts(code);
  // Some people have no picture.
  return (name === 'INCLUDEPICTURE' && firstArgument(args)) || undefined;
}

export const roomForPicture = (document: WordEditingDocument, paragraph: number) => ({
  most: lineWidthAt(document, paragraph),
  highest: heightAt(document, paragraph),
});

/** What the other lines of a label take, in points: a picture is to fit below them. */
const lineHeight = 16;

/** Labels don't grow with what stands on them. */
function heightAt(document: WordEditingDocument, paragraph: number): number {
  const cell = tableAt(document, paragraph)?.cell;
  const height = first(first(cell?.row, 'trPr'), 'trHeight');
  if (!cell || attribute(height, 'hRule') !== 'exact') return textHeightAt(document, paragraph);
  const most = Number(attribute(height, 'val')) / 20;
  return Math.max(most / 4, most - elements(cell.cell, 'p').length * lineHeight);
}
