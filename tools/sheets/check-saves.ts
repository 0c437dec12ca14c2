// `node tools/sheets/check-saves.ts FOLDER [CHECKER [each|KIND]]`: edits every workbook of a folder, saves it, reads it
// back and lists what differs from what was edited. With `each`, every kind of edit is saved by itself, else only the
// named one. CHECKER is a program that looks at a package from outside: `CHECKER SAVED --against ORIGINAL` ends with 0
// when the save made nothing worse.
import { execFile } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { UserFacingError } from '#types/errors.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { deleteLines, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { setColumnWidth, setRowHeight } from '#xlsx/edit/lines/sizes.ts';
import { copySheet } from '#xlsx/edit/sheets/copy-sheet.ts';
import { deleteSheet, insertSheet, moveSheet, renameSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { everydayEdits } from './everyday-edits.ts';
import { differences } from './workbook-differences.ts';

/**
 * Sends each workbook of a folder through parsing, editing, saving and parsing again, and compares
 * the result with the edited model. With a checker, the saved bytes also go to a temporary file
 * that the outside program looks at. Findings gather in one map by kind of edit, which all workers
 * share and which is printed at the end. The process ends with 1 if there are findings, with 0 if
 * there are none and with 2 without a folder. A workbook that can't be opened is named but doesn't
 * count as a finding.
 */
const first = (editor: WorkbookEditor) => editor.book.sheets[0];

const edits: Readonly<Record<string, (editor: WorkbookEditor) => void>> = {
  ...everydayEdits,
  typing: editor => {
    setInput(editor, first(editor), 3, 2, 'typed here');
    // The ampersand has to be escaped in the XML and must come back as it was typed.
    setInput(editor, first(editor), 4, 2, '=A1&"x"');
  },
  formatting: editor =>
    formatRange(
      editor,
      first(editor),
      { top: 1, left: 1, bottom: 5, right: 3 },
      { font: { bold: true, color: '#FF0000' }, fill: '#FFFF00', numberFormat: '0.000' },
    ),
  'row heights and column widths': editor => {
    setRowHeight(editor, first(editor), [{ from: 2, to: 4 }], 33);
    setColumnWidth(editor, first(editor), [{ from: 2, to: 3 }], 20);
  },
  'inserted rows': editor => insertLines(editor, first(editor), 'row', 3, 2),
  'deleted rows': editor => deleteLines(editor, first(editor), 'row', [{ from: 2, to: 3 }]),
  'inserted columns': editor => insertLines(editor, first(editor), 'column', 2, 1),
  'deleted columns': editor => deleteLines(editor, first(editor), 'column', [{ from: 2, to: 2 }]),
  'a renamed sheet': editor => renameSheet(editor, first(editor), "It's new"),
  'a new sheet': editor => {
    const sheet = insertSheet(editor, undefined, 0);
    setInput(editor, sheet, 1, 1, 'new');
  },
  'a copied sheet': editor => copySheet(editor, first(editor), 1),
  'a moved sheet': editor => moveSheet(editor, first(editor), 99),
  'a deleted sheet': editor => {
    const { sheets } = editor.book;
    // A workbook needs at least one visible sheet, so nothing is deleted where only one is
    // visible.
    if (sheets.filter(sheet => sheet.state === 'visible').length > 1) deleteSheet(editor, sheets.at(-1)!);
  },
};

/** All of them one after the other, as far as the workbook lets them. */
const everything = (editor: WorkbookEditor) => {
  // The edits run in the order of the table on one editor, so each meets what the earlier ones
  // left.
  for (const edit of Object.values(edits)) {
    try {
      edit(editor);
    } catch (error) {
      // A refusal skips just that edit. Any other error goes up to `checkFile`, which notes it.
      if (!(error instanceof UserFacingError)) throw error;
    }
  }
};

const [folder, checker, only] = process.argv.slice(2);
if (!folder) {
  console.error('Usage: node tools/sheets/check-saves.ts FOLDER [CHECKER [each|KIND]]');
  process.exit(2);
}

/** The findings of the checker; nothing where it has none. */
function check(saved: string, original: string): Promise<string> {
  return new Promise(done => {
    execFile(checker, [saved, '--against', original], (error, output) => {
      // The promise is resolved in either case. If the checker ends with another code than 0, its
      // output is the finding; if it printed nothing, or couldn't be started, the message of the
      // error is.
      done(error ? output.trim() || error.message : '');
    });
  });
}

const outside = mkdtempSync(join(tmpdir(), 'saves-'));
const findings = new Map<string, string[]>();
const note = (what: string, file: string, text: string) => {
  const list = findings.get(what) ?? [];
  // There is no `await` between reading the list and storing the longer one, so workers that take
  // turns can't lose each other's entries.
  findings.set(what, [...list, `${file}: ${text}`]);
};

async function checkFile(file: string): Promise<void> {
  const original = readFileSync(join(folder, file));
  try {
    // Asking each sheet for its bounds here makes a failure in that count as a file that can't be
    // opened, and not against an edit.
    for (const { cells } of parseXlsx(original).sheets) cells.bounds();
  } catch {
    console.log(`${file} can't be opened`);
    return;
  }
  // `each` takes the whole table and another word a table with that one edit. Without the argument
  // `kinds` is undefined, and the next line falls back to all edits in one go.
  const kinds = only === 'each' ? edits : only && { [only]: edits[only] };
  const chosen = kinds || { 'all edits': everything };
  for (const [what, edit] of Object.entries(chosen)) {
    try {
      // Parsed anew for each kind, so that no edit meets the traces of another. `opened` is also
      // what the save is given as the state before the edit.
      const opened = parseXlsx(original);
      const editor = new WorkbookEditor(opened);
      try {
        edit(editor);
      } catch (error) {
        // Protected sheets and full ones refuse edits, as they should.
        if (error instanceof UserFacingError) continue;
        throw error;
      }
      const bytes = saveWorkbook(editor.book, opened);
      // The comparison is with the edited book and not with the original, so what the edit itself
      // changed isn't reported.
      const differing = differences(editor.book, parseXlsx(bytes));
      if (differing.length > 0) note(what, file, differing.slice(0, 3).join('; '));
      if (!checker) continue;
      // Kind and file together make the name, so workers on different files don't write over each
      // other: `a new sheet` and Book.xlsx give `a-new-sheet-Book.xlsx`.
      const saved = join(outside, `${what.replaceAll(' ', '-')}-${file}`);
      writeFileSync(saved, bytes);
      const found = await check(saved, join(folder, file));
      if (found) note(what, file, found.split('\n').slice(0, 3).join('\n    ').slice(0, 600));
      rmSync(saved);
    } catch (error) {
      // An error while editing, saving or reading back becomes a finding with the top of its
      // stack, and the next kind still gets its turn.
      note(what, file, (error as Error).stack!.split('\n').slice(0, 4).join('\n    '));
    }
  }
}

const files = readdirSync(folder).filter(
  file => /\.(?:xlsx|xlsm|xltx)$/i.test(file) && statSync(join(folder, file)).isFile(),
);
/**
 * One iterator for all workers: each takes the next file from it, so no file is handled twice and
 * a slow one holds up only its own worker.
 */
const waiting = files.values();
await Promise.all(
  Array.from({ length: checker ? availableParallelism() : 1 }, async () => {
    for (const file of waiting) await checkFile(file);
  }),
);
rmSync(outside, { recursive: true });
for (const [what, list] of findings) console.log(`\n${what}: ${list.length}\n  ${list.join('\n  ')}`);
console.log(`\n${files.length} workbooks, ${[...findings.values()].flat().length} findings`);
process.exit(findings.size > 0 ? 1 : 0);
