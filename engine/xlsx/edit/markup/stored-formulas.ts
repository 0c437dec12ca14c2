// Formulas that stand outside of cells and names: in charts, rules, validations, tables and controls. They are rewritten
// in the stored parts, where everything else stays as it is.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { decodeXmlEntities, escapeText, escapeXml } from '#core/xml/entities.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { editPart, editSheetMarkup } from './edit-markup.ts';

/**
 * `cells` are those of a rule or check, whose formula is written for the first of them. They are empty for the column of a
 * table, and nothing for formulas that mean the same cells wherever they are read.
 */
type FormulaChange = (formula: string, cells?: string) => string;

/** `home` is the sheet that a formula without a sheet's name refers to, and `part` the one that holds the formula. */
export type StoredFormulaChange = (
  formula: string,
  home: Sheet | undefined,
  cells: string | undefined,
  part: string,
) => string;

const formulaElements = new Set([
  'f',
  'formula',
  'formula1',
  'formula2',
  'calculatedColumnFormula',
  'totalsRowFormula',
]);
const formulaAttributes: Readonly<Record<string, readonly string[]>> = {
  sp: ['textlink'],
  cxnSp: ['textlink'],
  cameraTool: ['cellRange'],
  formControlPr: ['fmlaLink', 'fmlaRange', 'fmlaGroup', 'fmlaTxbx', 'fmlaPict'],
  controlPr: ['linkedCell', 'listFillRange'],
  hyperlink: ['location'],
  parameter: ['cell'],
};
/** Parts beside the sheets' own that hold formulas. */
const otherParts =
  /^xl\/(?:(?:charts|drawings|ctrlProps|tables|macrosheets)\/[^/]+|pivotCache\/pivotCacheDefinition\d*|connections)\.xml$/i;
/** Parts whose links may lead to places in the workbook. */
const linkParts = /^xl\/(?:drawings|worksheets)\/_rels\/[^/]+\.rels$/i;
const placeLinkedTo = /(?<=\sTarget="#)[^"]+/g;
/** Elements that name a sheet and an area on it apart. */
const areaElements = new Set(['worksheetSource', 'rangeSet', 'dataRef']);
const vmlFormula = /(<x:(Fmla\w+)>)([^<]+)(<\/x:\2>)/g;

/** Sends every formula in a tree through `change`; whether one came back changed. */
export function changeFormulas(element: LosslessNode, change: FormulaChange): boolean {
  let changed = false;
  const name = localName(element);
  if (areaElements.has(name)) return changeArea(element, change);
  for (const attributeName of attributesOf(element, name)) {
    const formula = attribute(element, attributeName);
    const next = formula && change(formula);
    if (!next || next === formula) continue;
    setAttribute(element, attributeName, next);
    changed = true;
  }
  if (formulaElements.has(name) && !first(element)) {
    const formula = textContent(element);
    const cells = name === 'calculatedColumnFormula' ? '' : undefined;
    const next = formula.trim() === '' ? formula : change(formula, cells);
    if (next === formula) return changed;
    element.children = [escapeText(next)];
    return true;
  }
  const inside = name === 'sparkline' ? fixedly(change) : forCells(element, name, change);
  for (const child of element.children)
    if (typeof child !== 'string' && changeFormulas(child, inside)) changed = true;
  return changed;
}

function forCells(element: LosslessNode, name: string, change: FormulaChange): FormulaChange {
  if (name !== 'conditionalFormatting' && name !== 'dataValidation') return change;
  const cells = attribute(element, 'sqref') ?? textContent(first(element, 'sqref'));
  return formula => change(formula, cells);
}

function changeArea(element: LosslessNode, change: (formula: string) => string): boolean {
  const [sheet, ref] = [attribute(element, 'sheet'), attribute(element, 'ref')];
  // An area of another workbook is named by a link.
  if (!sheet || !ref || attributeEntries(element).some(([key]) => key.endsWith(':id'))) return false;
  const formula = `${sheetPrefixText(sheet)}!${ref}`;
  const next = fixedly(change)(formula);
  const mark = next.lastIndexOf('!');
  if (next === formula || mark < 0 || next.includes('#REF')) return false;
  setAttribute(element, 'sheet', unquote(next.slice(0, mark)));
  setAttribute(element, 'ref', next.slice(mark + 1));
  return true;
}

/** For a place that is written without dollar signs, though it is relative to nothing. */
function fixedly(change: (formula: string) => string): (formula: string) => string {
  return formula => {
    const mark = formula.lastIndexOf('!') + 1;
    const fixed = formula.slice(0, mark) + formula.slice(mark).replace(/\b([A-Z]+)(\d+)\b/gi, '$$$1$$$2');
    const next = change(fixed);
    if (next === fixed) return formula;
    const place = next.lastIndexOf('!') + 1;
    return next.slice(0, place) + next.slice(place).replaceAll('$', '');
  };
}

/** The threshold of a rule is a formula where it isn't a number. */
function attributesOf(element: LosslessNode, name: string): readonly string[] {
  if (name === 'cfvo') return Number.isNaN(Number(attribute(element, 'val') ?? 0)) ? ['val'] : [];
  return formulaAttributes[name] ?? [];
}

/**
 * Sends the stored formulas through `change` that may refer to a sheet, or use a defined name: those that hold the name,
 * and those that stand on the sheet. Call it within a step.
 */
export function rewriteStoredFormulas(step: WorkbookStep, name: string, change: StoredFormulaChange): void {
  const source = step.book.package;
  const mentions = mentionOf(name);
  const owners = new Map<string, Sheet>();
  for (const sheet of step.book.sheets) {
    if (!source.has(sheet.part)) continue;
    for (const { target, external } of source.relationships(sheet.part)) {
      if (!external) owners.set(target.toLowerCase(), sheet);
    }
    const changed: FormulaChange = (formula, cells) => change(formula, sheet, cells, sheet.part);
    editSheetMarkup(step, sheet, root => changeFormulas(root, changed));
  }
  for (const part of source.partNames()) {
    if (linkParts.test(part)) changeLinks(step, part, formula => change(formula, undefined, undefined, part));
    const isVml = /\.vml$/i.test(part);
    if (!isVml && !otherParts.test(part)) continue;
    const home = owners.get(part.toLowerCase());
    const changed: FormulaChange = (formula, cells) => change(formula, home, cells, part);
    const text = () => new TextDecoder().decode(step.book.package.partPeek(part));
    if (home?.name !== name && !mentions(text())) continue;
    if (isVml) changeVmlFormulas(step, part, changed);
    else editPart(step, part, root => changeFormulas(root, changed));
  }
}

/** Whether markup may hold the name. Names that are written in several ways are taken to be everywhere. */
function mentionOf(name: string): (markup: string) => boolean {
  if (!/^[\p{L}\p{N} _.-]+$/u.test(name)) return () => true;
  const wanted = name.toLowerCase();
  return markup => markup.toLowerCase().includes(wanted);
}

/** Where objects lead when they are clicked. Links to what is gone stay as they are. */
function changeLinks(step: WorkbookStep, part: string, change: (formula: string) => string): void {
  const text = new TextDecoder().decode(step.book.package.partPeek(part));
  const written = text.replace(placeLinkedTo, target => {
    const place = withoutEscapes(decodeXmlEntities(target));
    const next = place.includes('!') ? change(place) : place;
    if (next === place || next.includes('#REF')) return target;
    return escapeXml(next.replace(/[%\s]/g, encodeURIComponent));
  });
  if (written !== text) step.replacePart(part, new TextEncoder().encode(written));
}

function withoutEscapes(address: string): string {
  try {
    return decodeURIComponent(address);
  } catch {
    return address;
  }
}

/** Old drawings aren't always well-formed, so that they are changed as text. */
function changeVmlFormulas(step: WorkbookStep, part: string, change: (formula: string) => string): void {
  const text = new TextDecoder().decode(step.book.package.partPeek(part));
  const written = text.replace(vmlFormula, (whole, open: string, _name, content: string, close: string) => {
    const formula = decodeXmlEntities(content);
    const next = change(formula);
    return next === formula ? whole : open + escapeText(next) + close;
  });
  if (written !== text) step.replacePart(part, new TextEncoder().encode(written));
}
