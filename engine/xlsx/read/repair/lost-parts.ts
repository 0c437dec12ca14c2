// What a repaired workbook lacks without a trace of it in the file: what lay behind the place where it was cut off.
import { strFromU8 } from 'fflate';
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';

export interface LinkedParts {
  readonly workbook: XmlNode | undefined;
  /** The parts that the workbook's relationships lead to, by their ids. */
  readonly linked: ReadonlyMap<string, string>;
  readonly parts: ReadonlyMap<string, Uint8Array>;
}

/** A line for each part that the workbook names and that isn't there, unless it is among `told` already. */
export function lostParts(
  { workbook, linked, parts }: LinkedParts,
  told: readonly string[],
): readonly string[] {
  const sheets = children(child(workbook, 'sheets'), 'sheet');
  const lostSheets = sheets.flatMap(sheet => {
    const part = linked.get(attr(sheet, 'id'));
    // Without links, nobody knows which of the sheets that are there has this name.
    if (linked.size === 0 || (part !== undefined && parts.has(part))) return [];
    return [tr('The cells of the sheet “{name}” are missing.', { name: attr(sheet, 'name') })];
  });
  const ofSheets = new Set(sheets.map(sheet => linked.get(attr(sheet, 'id'))));
  const others = [...linked.values()].filter(
    part =>
      !parts.has(part) &&
      !ofSheets.has(part) &&
      part !== sharedTexts &&
      // It says in which order formulas are calculated, which any program finds out anew.
      !part.endsWith('/calcChain.xml') &&
      !told.includes(`Removed part: /${part}`),
  );
  return [
    ...lostSheets,
    ...(namesLostTexts(parts) ? [tr('Texts of cells are missing.')] : []),
    ...others.map(part => `Removed part: /${part}`),
  ];
}

const sharedTexts = 'xl/sharedStrings.xml';

/** Cells name their texts by number. */
function namesLostTexts(parts: ReadonlyMap<string, Uint8Array>): boolean {
  const stored = parts.get(sharedTexts);
  const count = stored ? (strFromU8(stored).match(/<(?:\w+:)?si[\s/>]/g)?.length ?? 0) : 0;
  for (const [name, bytes] of parts) {
    if (!/^xl\/worksheets\/[^/]+\.xml$/i.test(name)) continue;
    const cells = strFromU8(bytes).matchAll(/<(?:\w+:)?c\s[^>]*\bt=["']s["'][^>]*>\s*<(?:\w+:)?v>\s*(\d+)/g);
    if (cells.some(([, text]) => Number(text) >= count)) return true;
  }
  return false;
}
