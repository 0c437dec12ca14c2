// Formulas that stand outside of cells and names: in charts, rules, validations and tables. They are rewritten in the
// stored parts, where everything else stays as it is.
import { decodeXmlEntities, escapeText } from '#core/xml/entities.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';

const formulaElement =
  /(<((?:\w+:)?(?:f|formula|formula1|formula2|calculatedColumnFormula|totalsRowFormula|sqrefFormula))(?:\s[^<>]*)?>)([^<]+)(<\/\2>)/g;
/** Parts that may hold formulas; those of cells are written from the sheets themselves. */
const parts = /^xl\/(?:charts|worksheets|tables|drawings|ctrlProps)\/[^/]+\.xml$/i;
const cellData = /<(?:\w+:)?sheetData[\s>][\s\S]*<\/(?:\w+:)?sheetData>/;

/**
 * Sends each stored formula that holds `needle` (compared without case) through `change`. Call it within a step.
 */
export function rewriteStoredFormulas(
  editor: WorkbookEditor,
  needle: string,
  change: (formula: string) => string,
): void {
  const source = editor.book.package;
  const wanted = escapeText(needle).toLowerCase();
  for (const name of source.partNames()) {
    if (!parts.test(name)) continue;
    const text = new TextDecoder().decode(source.partPeek(name));
    if (!text.toLowerCase().includes(wanted)) continue;
    const cells = cellData.exec(text);
    const rewrite = (markup: string) =>
      markup.replace(formulaElement, (whole, open: string, _name, content: string, close: string) => {
        const formula = decodeXmlEntities(content);
        const next = change(formula);
        return next === formula ? whole : open + escapeText(next) + close;
      });
    const written = cells
      ? rewrite(text.slice(0, cells.index)) + cells[0] + rewrite(text.slice(cells.index + cells[0].length))
      : rewrite(text);
    if (written !== text) editor.replacePart(name, new TextEncoder().encode(written));
  }
}
