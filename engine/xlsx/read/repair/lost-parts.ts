// What a repaired workbook lacks without a trace of it in the file: what lay behind the place where it was cut off.
import { strFromU8 } from 'fflate';
import { spellingIn } from '#core/rescue/rescued-parts.ts';
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';

export interface LinkedParts {
  readonly workbook: XmlNode | undefined;
  /** The parts that the workbook's relationships lead to, by their ids. */
  readonly linked: ReadonlyMap<string, string>;
  readonly parts: ReadonlyMap<string, Uint8Array>;
}

/** As most programs spell it. */
export const sharedTexts = 'xl/sharedStrings.xml';

/**
 * A line for each sheet that the workbook names and that isn't there, and for lost texts. These leave `gone`, other
 * lost parts join it.
 */
export function lostParts({ workbook, linked, parts }: LinkedParts, gone: Set<string>): readonly string[] {
  for (const part of linked.values()) if (!parts.has(part)) gone.add(part);
  const lines: string[] = [];
  for (const sheet of children(child(workbook, 'sheets'), 'sheet')) {
    const part = linked.get(attr(sheet, 'id'));
    // Without links, nobody knows which of the sheets that are there has this name.
    if (linked.size === 0 || (part !== undefined && parts.has(part))) continue;
    if (part !== undefined) gone.delete(part);
    lines.push(tr('The cells of the sheet “{name}” are missing.', { name: attr(sheet, 'name') }));
  }
  if (namesLostTexts(parts)) lines.push(tr('Texts of cells are missing.'));
  return lines;
}

/** How many texts there are for cells, which name them by number. */
export function textCount(parts: ReadonlyMap<string, Uint8Array>): number {
  const stored = parts.get(spellingIn(parts)(sharedTexts));
  return stored ? (strFromU8(stored).match(/<(?:\w+:)?si[\s/>]/g)?.length ?? 0) : 0;
}

function namesLostTexts(parts: ReadonlyMap<string, Uint8Array>): boolean {
  const count = textCount(parts);
  for (const [name, bytes] of parts) {
    if (!/^xl\/worksheets\/[^/]+\.xml$/i.test(name)) continue;
    const cells = strFromU8(bytes).matchAll(/<(?:\w+:)?c\s[^>]*\bt=["']s["'][^>]*>\s*<(?:\w+:)?v>\s*(\d+)/g);
    if (cells.some(([, text]) => Number(text) >= count)) return true;
  }
  return false;
}
