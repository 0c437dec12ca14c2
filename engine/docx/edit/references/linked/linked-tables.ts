// Tables that show cells of a workbook: their field begins in the first paragraph and ends behind the last row.
import { type RangeLabels, rowLabel } from '#core/linked-files/range-labels.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, textContent, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { webBlocks } from '#docx/edit/clipboard/other-programs/paste-web.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { plainCodeRuns } from '#docx/edit/references/fields/code-pieces.ts';
import {
  fieldCodeAt,
  unlinkFieldsAt,
  withCode,
  writeFieldCode,
} from '#docx/edit/references/fields/field-commands.ts';
import { type FieldRange, fieldRanges } from '#docx/edit/references/fields/field-ranges.ts';
import { insertField } from '#docx/edit/references/fields/insert-field.ts';
import { scanFields, spanInstruction } from '#docx/edit/references/fields/scan-fields.ts';
import { markRun, withResult } from '#docx/edit/references/fields/write-result.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { assertColumns } from '#docx/edit/tables/commands/create-table.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import type { WebTable } from '#docx/model/web-content.ts';
import { fieldParts, tokenPlaces } from '#docx/read/fields/field-code.ts';
import { keepTableLooks } from './kept-table-looks.ts';

export interface LinkedTable {
  /** As the field's code has it. */
  readonly file: string;
  /** Such as `Sheet1!R1C1:R4C3`, or a name; nothing for the whole sheet. */
  readonly cells: string | undefined;
  readonly code: string;
  readonly range: FieldRange;
  /** To the table, where it is all that the field shows; else only its link can be changed. */
  readonly path: TreePath | undefined;
  /** It shows plain text within a line. */
  readonly isText: boolean;
}

/** Those of the story that is open, in its order. */
export function linkedTables(document: WordEditingDocument): readonly LinkedTable[] {
  const nodes = document.paragraphs.map(({ node }) => node);
  const scan = scanFields(nodes);
  const ranges = fieldRanges(nodes);
  return scan.spans.flatMap((span, at) => {
    const code = spanInstruction(scan, span);
    const { name, args } = fieldParts(code);
    const range = ranges[at];
    if (name !== 'LINK' || !/^Excel\./i.test(args[0] ?? '') || !range) return [];
    const [file = '', cells] = sourceIn(args);
    const isText = textField(document.paragraph(range.start.paragraph)!.node, range) !== undefined;
    return [{ file, cells, code, range, path: tableOf(document, range), isText }];
  });
}

const sourceIn = (args: readonly string[]) =>
  args.slice(1).filter(each => !each.startsWith('\\') || /^\\\\/.test(each));

/** The file that a field's code names. */
export const fileInCode = (code: string): string => sourceIn(fieldParts(code).args)[0] ?? '';

/** The item of a paragraph that is a field without anything but text in its result. */
function textField(paragraph: LosslessNode, { start, end }: FieldRange): number | undefined {
  if (start.paragraph !== end.paragraph) return undefined;
  const at = positioned(flattenInline(paragraph)).findIndex(
    item => item.start === start.offset && item.end === end.offset && (item.parts ?? item.atomic),
  );
  const item = flattenInline(paragraph)[at];
  return item && !item.text.includes(OBJECT_CHARACTER) ? at : undefined;
}

/** The field has to begin with the table's text, and to end where the paragraph behind the table begins. */
function tableOf(document: WordEditingDocument, { start, end }: FieldRange): TreePath | undefined {
  const path = document.pathOf(start.paragraph);
  const at = path.findIndex(node => hasLocalName(node, 'tbl'));
  const table = path[at];
  if (!table || start.offset > 0 || end.offset > 0) return undefined;
  const siblings = elements(path[at - 1]!);
  const behind = siblings[siblings.indexOf(table) + 1];
  const isWhole = walk(table, 'p')[0] === path.at(-1) && behind === document.pathOf(end.paragraph).at(-1);
  return isWhole ? path.slice(0, at + 1) : undefined;
}

/** What the table shows at its corners, as when it was updated last; text within a line has no corners. */
export function labelsOfTable({ path }: LinkedTable): RangeLabels | undefined {
  if (!path) return undefined;
  const rows = elements(path.at(-1), 'tr');
  const text = (cell: LosslessNode | undefined) => walk(cell, 't').map(textContent).join('').trim();
  const [top, bottom] = [rows[0], rows.at(-1)].map(row => elements(row, 'tc'));
  return top && bottom && { first: text(top[0]), last: rowLabel(bottom.map(text)), end: text(top.at(-1)) };
}

/** The cells that a field's code names, so that programs find the file whatever signs are in its path. */
export const linkCode = (file: string, cells: string): string => ` ${cellsCode(file, cells)} \\a \\f 5 \\h `;

const cellsCode = (file: string, cells: string) => `LINK Excel.Sheet.12 ${quoted(file)} ${quoted(cells)}`;

const quoted = (text: string) => `"${text.replace(/["\\]/g, '\\$&')}"`;

/** The code with another file in it. */
export const codeWithFile = (code: string, file: string): string => codeWith(code, 2, file);

/** The code with other cells in the place of those that it names. */
export const codeWithCells = (code: string, cells: string): string => codeWith(code, 3, cells);

function codeWith(code: string, at: number, token: string): string {
  const place = tokenPlaces(code)[at];
  if (!place) return code;
  const isQuoted = code[place.start - 1] === '"';
  const text = isQuoted ? quoted(token).slice(1, -1) : quoted(token);
  return code.slice(0, place.start) + text + code.slice(place.end);
}

/** Cells that go on following their workbook: one alone becomes a part of the sentence or of the cell where the caret is. */
export const insertLinkedCells =
  (file: string, cells: string, table: WebTable): WordCommand =>
  edit => {
    const isOne = table.rows.length === 1 && table.rows[0]?.length === 1;
    const insert =
      isOne && isAmongText(edit)
        ? insertField(`${cellsCode(file, cells)} \\a \\t`, textOfTable(table))
        : insertLinkedTable(linkCode(file, cells), table);
    return insert(edit);
  };

function isAmongText({ document, range: { start } }: WordEdit): boolean {
  const isInCell = document.pathOf(start.paragraph).some(node => hasLocalName(node, 'tc'));
  return isInCell || document.paragraph(start.paragraph)!.text !== '';
}

/** What a line shows of cells: side by side in a line, and rows below each other. */
export const textOfTable = ({ rows }: WebTable): string =>
  rows
    .map(row =>
      row
        .map(({ blocks }) =>
          blocks
            .flatMap(block => (block.kind === 'paragraph' ? block.runs.map(run => run.text) : []))
            .join('')
            .trim(),
        )
        .join('\t'),
    )
    .join('\n');

/** A table at the caret that goes on showing the cells which the code names. */
export const insertLinkedTable =
  (code: string, table: WebTable): WordCommand =>
  edit => {
    const { paragraph, offset } = edit.range.start;
    const { node, text } = edit.document.paragraph(paragraph)!;
    const holder = edit.holder(paragraph);
    const made = tableWith(edit, code, table);
    const own = edit.paragraph(paragraph);
    // The text before the caret stays above the table.
    const isBefore = offset === 0 || text === '';
    const siblings = elements(holder);
    const following = isBefore ? own : siblings[siblings.indexOf(edit.current(node)) + 1];
    const behind =
      isBefore || !following || !hasLocalName(following, 'p')
        ? undefined
        : edit.document.paragraphs[paragraph + 1];
    const end = isBefore ? own : behind ? edit.paragraph(paragraph + 1) : create(`${edit.prefix}:p`);
    putFirst(end, [markRun(undefined, 'end', edit.prefix)]);
    const place = holder.children.indexOf(own) + (isBefore ? 0 : 1);
    holder.children.splice(place, 0, made, ...(isBefore || behind ? [] : [end]));
    return { anchor: { paragraph: end, offset: 0 } };
  };

/** What the cells hold now, as text in the look of the text before. */
export const rewriteLinkedText =
  ({ range, code: old }: LinkedTable, code: string, text: string): WordCommand =>
  edit => {
    const node = edit.paragraph(range.start.paragraph);
    const items = flattenInline(node);
    const at = textField(node, range);
    if (at === undefined) return undefined;
    const item = code === old ? items[at]! : withCode(items[at]!, code, edit.prefix);
    items[at] = withResult(item, text, edit.prefix);
    rebuildInline(node, items, edit.nextId);
    return undefined;
  };

/** The table anew, from what its cells hold now; its look stays where the code asks for that of the document. */
export const rewriteLinkedTable =
  ({ path, range }: LinkedTable, code: string, table: WebTable): WordCommand =>
  edit => {
    if (!path) return undefined;
    const holder = edit.open(path.slice(0, -1));
    const made = tableWith(edit, code, table, range.end.paragraph);
    const old = edit.current(path.at(-1)!);
    if (/\\f 5\b|\\\* *MERGEFORMAT/i.test(code)) keepTableLooks(old, made, edit.prefix);
    holder.children.splice(holder.children.indexOf(old), 1, made);
    return undefined;
  };

/** Another file for a field that shows a picture: that stays until a program that can do so updates it. */
export const leadLinkedField =
  ({ range }: LinkedTable, file: string): WordCommand =>
  edit => {
    const found = fieldCodeAt(edit, { anchor: range.start, focus: range.end });
    if (found) writeFieldCode(edit, found, codeWithFile(found.code, file));
    return undefined;
  };

/** The table stays as it is, and no longer knows where it came from. */
export const breakLinkedTable =
  ({ range }: LinkedTable): WordCommand =>
  edit => {
    unlinkFieldsAt(edit, [range]);
    return undefined;
  };

function tableWith(edit: WordEdit, code: string, table: WebTable, at?: number): LosslessNode {
  assertColumns(Math.max(0, ...table.rows.map(row => row.length)));
  const [made] = webBlocks([table], at)(edit);
  const { prefix } = edit;
  const marks = [
    markRun(undefined, 'begin', prefix),
    ...plainCodeRuns(code, undefined, prefix),
    markRun(undefined, 'separate', prefix),
  ];
  putFirst(walk(made!, 'p')[0]!, marks);
  return made!;
}

/** Before all that the paragraph says. */
function putFirst(paragraph: LosslessNode, runs: readonly LosslessNode[]): void {
  const { children } = opened(paragraph);
  const properties = children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'pPr'));
  children.splice(properties + 1, 0, ...runs);
}
