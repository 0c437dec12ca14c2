// A linked table, or a linked value in a sentence, with the cells that its workbook has now.
import {
  codeWithCells,
  fileInCode,
  type LinkedTable,
  labelsOfTable,
  rewriteLinkedTable,
  rewriteLinkedText,
  textOfTable,
} from '#docx/edit/references/linked/linked-tables.ts';
import { keepValueLabels, labelsOfValue } from '#docx/edit/references/linked/value-labels.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import type { WebTable } from '#docx/model/web-content.ts';
import { doubtAbout } from '#pages/shared/links/doubtful-cell.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { readWeb } from '#pages/word/clipboard/read-web.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';

export interface TableChange {
  /** Takes the table as it is by then: what was edited before it may have built the text around it anew. */
  readonly command: (table: LinkedTable) => WordCommand;
  /** What the person has to look after. */
  readonly doubt?: string;
}

interface FreshCells {
  readonly bytes: Uint8Array;
  /** The field's code from now on. */
  readonly code: string;
  readonly staying: ReadonlySet<string | undefined>;
}

/** The table with the cells that it names, as the workbook has them now, and wherever they are there. */
export async function withCells(
  { session }: Pick<WordRooms, 'session'>,
  table: LinkedTable,
  { bytes, code, staying }: FreshCells,
): Promise<TableChange | undefined> {
  if (!table.path && !table.isText) return undefined;
  const { linkedCells } = await import('#xlsx/embedded/linked-cells.ts');
  const { document } = session;
  const known =
    labelsOfValue(document.model, { file: table.file, cells: table.cells ?? '' }) ?? labelsOfTable(table);
  const found = linkedCells(bytes, table.cells, region(), known);
  const made = found && (await readWeb(found.html)).find(block => block.kind === 'table');
  if (!made) return undefined;
  const { item, labels } = found;
  const text = textOfTable(made);
  // Nothing would be left of a number whose cell was deleted.
  if (found.isDoubtful && text === '') return undefined;
  const rewrite = (now: LinkedTable, newCode: string) =>
    table.path ? rewriteLinkedTable(now, newCode, made) : rewriteLinkedText(now, newCode, text);
  if (!item || !labels || !(table.path || isSingle(made)))
    return { command: now => rewrite(now, codeFor(table, code, table.path ? item : undefined)) };
  // A link that wasn't updated may still name these cells, and mean others by its words.
  const isTaken = isSingle(made) && item !== table.cells && staying.has(item);
  const own = isTaken ? writtenOtherwise(item) : item;
  const command = (now: LinkedTable) =>
    together(
      keepValueLabels({ file: fileInCode(code), cells: own }, labels),
      rewrite(now, codeFor(table, code, own)),
    );
  if (!found.isDoubtful) return { command };
  return { command, doubt: doubtAbout(known, isSingle(made) ? `${text} (${item})` : item) };
}

/** The same cell as a range of one, or the other way around. */
const writtenOtherwise = (cell: string) =>
  cell.includes(':') ? cell.replace(/:.*/, '') : `${cell}:${cell.replace(/.*!/, '')}`;

const isSingle = ({ rows }: WebTable) => rows.length === 1 && rows[0]!.length === 1;

/** The code names the cells where they are now, so that other programs find them as well. */
const codeFor = ({ cells }: LinkedTable, code: string, item: string | undefined) =>
  item === undefined || item === cells ? code : codeWithCells(code, item);
