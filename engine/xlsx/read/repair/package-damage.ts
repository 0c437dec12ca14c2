// Tells a workbook's file that is broken or cut short, which a repair may still read, from a sound one.
import { OfficePackage } from '#core/package/office-package.ts';
import { PartCrcError } from '#core/part/errors.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import { parseXml, strictPart } from '#core/xml/parse.ts';

const essential =
  /^(?:\[Content_Types\]\.xml|_rels\/.*|xl\/(?:_rels\/.*|worksheets\/(?:_rels\/)?[^/]+|workbook\.xml|styles\.xml|sharedStrings\.xml))$/i;

/** Whether a workbook can't be opened and saved around damage in this part: nearly every save writes it. */
export const isEssentialPart = (part: string): boolean => essential.test(part);

/** True when the zip's directory or a part that the workbook needs is damaged. Long parts are left to their reader. */
export function xlsxPackageDamaged(bytes: Uint8Array): boolean {
  try {
    return hasDamagedPart(bytes);
  } catch (error) {
    return /^Invalid ZIP file/.test((error as Error).message);
  }
}

/** So much is read in some milliseconds, which nobody notices before a workbook opens. */
const mostChecked = 2 ** 18;

function hasDamagedPart(bytes: Uint8Array): boolean {
  const pkg = new OfficePackage(bytes, undefined, { keepBytes: true });
  let left = mostChecked;
  for (const part of pkg.partNames().filter(isEssentialPart)) {
    const length = pkg.partLength(part)!;
    if (length > left) continue;
    left -= length;
    if (isDamaged(pkg, part)) return true;
  }
  return false;
}

function isDamaged(pkg: OfficePackage, part: string): boolean {
  try {
    strictPart(parseXml(pkg.partPeekBytes(part)), part);
    return false;
  } catch (error) {
    if (error instanceof MalformedXmlError || error instanceof PartCrcError) return true;
    throw error;
  }
}
