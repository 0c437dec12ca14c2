// Formulas name other workbooks by their places in a list. One whose part is lost keeps its place, or formulas would read
// the next one; its own links still tell its file, if they are left.
import { strToU8 } from 'fflate';
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { relationshipsIn, relationshipsPart } from '#core/package/relationships.ts';
import { type Parts, spellingIn } from '#core/rescue/rescued-parts.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { parseXml } from '#core/xml/parse.ts';

const relationshipType = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

export function replaceLostBooks(parts: Parts): void {
  const spelled = spellingIn(parts);
  // A part whose relationships are gone has an empty list, so a missing workbook list leaves
  // nothing to do.
  const linksOf = (part: string) => {
    const stored = parts.get(spelled(relationshipsPart(part)));
    return stored ? relationshipsIn(parseXml(stored), part) : [];
  };
  // The index runs over all relationships of the workbook, not just links to books: a lost book in
  // third place becomes `lost-3.xlsx`. This keeps the made-up names distinct.
  for (const [index, { type, target }] of linksOf('xl/workbook.xml').entries()) {
    if (!type.endsWith('/externalLink') || target === '') continue;
    const known = linksOf(target).find(({ external }) => external);
    const stored = parts.get(spelled(target));
    const named = stored && /\sr:id\s*=\s*["']([^"']+)/.exec(decodeXmlPart(stored))?.[1];
    // A stored part stays untouched when its external link is still there or when it names none.
    // If it names one that is gone, the relationship is written anew under that same id, since the
    // part itself isn't changed.
    if (stored && (known || !named)) continue;
    const id = escapeXml(known?.id ?? named ?? 'rId1');
    if (!stored)
      parts.set(
        target,
        strToU8(
          `${xmlHead}<externalLink xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="${relationshipType}"><externalBook r:id="${id}"/></externalLink>`,
        ),
      );
    // Here the part was lost but its relationships weren't: the new part uses their id, and
    // writing them again would lose the real file name.
    if (known) continue;
    parts.set(
      relationshipsPart(target),
      strToU8(
        `${xmlHead}<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="${id}" Type="${relationshipType}/externalLinkPath" Target="lost-${index + 1}.xlsx" TargetMode="External"/></Relationships>`,
      ),
    );
  }
}
