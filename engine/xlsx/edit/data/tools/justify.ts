// Fill › Justify: texts of a column run on below each other, each line as long as the column is wide.
import { UserFacingError } from '#types/errors.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank, clearContents, setValue } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { digitWidth, sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { sceneFont } from '#xlsx/grid/text/scene-font.ts';
import type { Range } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

class JustifyError extends UserFacingError {
  override name = 'JustifyError';
}

/** Both paddings and the grid line, in pixels. */
const besideText = 7;

/** Only the first column of the range counts. */
export function justifyRange(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  measurer: TextMeasurer,
): void {
  const sheet = editor.sheet(ref);
  const { top, left, bottom } = range;
  const column = { ...range, right: left };
  const words: string[] = [];
  sheet.cells.forEachValue(column, (_row, _column, value) => {
    if (typeof value === 'number' || typeof value === 'boolean')
      throw new JustifyError(tr('Justify works on text only.'));
    if (typeof value === 'string') words.push(...value.split(/\s+/).filter(Boolean));
  });
  if (words.length === 0) return;
  const { columns } = sheetGeometry(sheet, digitWidth(editor.book, measurer));
  const font = sceneFont(cellOrBlank(editor, ref, top, left).style.font, 1);
  const fits = (text: string) => measurer.measure(text, font) <= columns.size(left) - besideText;
  const lines = linesOf(words, fits);
  for (let row = bottom + 1; row < top + lines.length; row++) {
    if (!isBlank(sheet.cells.at(row, left))) {
      throw new JustifyError(tr('Text will extend below selected range.'));
    }
  }
  editor.transact(tr('Justify'), () => {
    for (const [at, line] of lines.entries()) setValue(editor, ref, top + at, left, line, 's');
    if (top + lines.length <= bottom) clearContents(editor, ref, { ...column, top: top + lines.length });
  });
}

/** A word that is wider than the column has a line of its own. */
function linesOf(words: readonly string[], fits: (text: string) => boolean): readonly string[] {
  const lines: string[] = [];
  for (const word of words) {
    const longer = `${lines.at(-1)} ${word}`;
    if (lines.length > 0 && fits(longer)) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines;
}
