// Fits a package to the name that it is saved under: its main part's type tells programs whether it is a
// document or a template, and whether it may hold macros.
import { strFromU8, strToU8 } from 'fflate';
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import { hasMacroNames } from '#xlsx/save/macro-names.ts';

const office = 'application/vnd.openxmlformats-officedocument.';
const typeOf: Readonly<Record<string, string>> = {
  docx: `${office}wordprocessingml.document.main+xml`,
  dotx: `${office}wordprocessingml.template.main+xml`,
  docm: 'application/vnd.ms-word.document.macroEnabled.main+xml',
  dotm: 'application/vnd.ms-word.template.macroEnabledTemplate.main+xml',
  xlsx: `${office}spreadsheetml.sheet.main+xml`,
  xltx: `${office}spreadsheetml.template.main+xml`,
  xlsm: 'application/vnd.ms-excel.sheet.macroEnabled.main+xml',
  xltm: 'application/vnd.ms-excel.template.macroEnabled.main+xml',
  pptx: `${office}presentationml.presentation.main+xml`,
  potx: `${office}presentationml.template.main+xml`,
  ppsx: `${office}presentationml.slideshow.main+xml`,
  pptm: 'application/vnd.ms-powerpoint.presentation.macroEnabled.main+xml',
  potm: 'application/vnd.ms-powerpoint.template.macroEnabled.main+xml',
  ppsm: 'application/vnd.ms-powerpoint.slideshow.macroEnabled.main+xml',
};
const workbooksWithMacros = [typeOf.xlsm!, typeOf.xltm!];
const types = new Set(Object.values(typeOf));
const contentTypes = '[Content_Types].xml';
const macroPart = /(?:^|\/)vba(?:Project|Data|ProjectSignature)[^/]*$/i;
const macroSheet = /^xl\/(?:intl)?macrosheets\/[^/]+\.xml$/i;

export const keepsMacros = (extension: string) => extension.endsWith('m');

/** Whether a package loses its macros under this extension. */
export function losesMacros(bytes: FileContent, extension: string): boolean {
  if (!typeOf[extension] || keepsMacros(extension)) return false;
  const given = new OfficePackage(bytes, undefined, { keepBytes: true });
  return given.partNames().some(name => macroPart.test(name)) || losesSheetMacros(given);
}

/** Macros in sheets and names. Such a name may have come in a file without macros, and stays there. */
function losesSheetMacros(given: OfficePackage): boolean {
  if (given.partNames().some(name => macroSheet.test(name))) return true;
  const list = given.has(contentTypes) ? strFromU8(given.bytes(contentTypes)) : '';
  return workbooksWithMacros.some(type => list.includes(type)) && hasMacroNames(given);
}

/** The same content where they fit already, or where the extension is none of the formats. */
export async function asFormat<Content extends FileContent>(
  bytes: Content,
  extension: string,
): Promise<Content | Uint8Array> {
  const wanted = typeOf[extension];
  if (!wanted) return bytes;
  const given = new OfficePackage(bytes, undefined, { keepBytes: true });
  const losesSheets = !keepsMacros(extension) && losesSheetMacros(given);
  const packed = losesSheets ? await withoutSheetMacros(bytes) : given;
  const list = parseLossless(strFromU8(packed.bytes(contentTypes)));
  const main = overrides(list).find(({ node }) => types.has(attribute(node, 'ContentType') ?? ''));
  const macros = keepsMacros(extension) ? [] : packed.partNames().filter(name => macroPart.test(name));
  const type = main && attribute(main.node, 'ContentType');
  if (!main || (type === wanted && macros.length === 0 && !losesSheets)) return bytes;

  main.node.open = main.node.open.replace(type!, wanted);
  for (const name of macros) removePart(packed, list, name);
  // The type of an extension that no part has any more would still speak of macros.
  const extensions = new Set(
    packed.partNames().map(name => name.slice(name.lastIndexOf('.') + 1).toLowerCase()),
  );
  for (const { parent, node } of overrides(list)) {
    const isUnused = !extensions.has(attribute(node, 'Extension')?.toLowerCase() ?? 'xml');
    if (isUnused && /vba/i.test(attribute(node, 'ContentType') ?? '')) remove(parent, node);
  }
  packed.replacePart(contentTypes, strToU8(serialize(list)));
  return packed.toBytesView();
}

/** The engine of workbooks is loaded for it: most saves never need it. */
async function withoutSheetMacros(bytes: FileContent): Promise<OfficePackage> {
  const { withoutMacroSheets } = await import('#xlsx/save/without-macro-sheets.ts');
  return new OfficePackage(withoutMacroSheets(wholeOf(bytes)), undefined, { keepBytes: true });
}

interface Child {
  readonly parent: LosslessNode;
  readonly node: LosslessNode;
}

const overrides = (list: LosslessNode): readonly Child[] =>
  elements(list).flatMap(parent => elements(parent).map(node => ({ parent, node })));

/** Takes a part away with its type and every relationship to it. */
function removePart(packed: OfficePackage, list: LosslessNode, name: string): void {
  packed.replacePart(name, undefined);
  for (const { parent, node } of overrides(list)) {
    if (attribute(node, 'PartName')?.toLowerCase() === `/${name}`.toLowerCase()) remove(parent, node);
  }
  const own = name.replace(/[^/]+$/, '_rels/$&.rels');
  if (packed.has(own)) packed.replacePart(own, undefined);
  const file = name.slice(name.lastIndexOf('/') + 1);
  for (const rels of packed.partNames().filter(part => part.endsWith('.rels'))) {
    const tree = parseLossless(strFromU8(packed.bytes(rels)));
    const links = overrides(tree).filter(({ node }) => attribute(node, 'Target')?.split('/').at(-1) === file);
    if (links.length === 0) continue;
    for (const { parent, node } of links) remove(parent, node);
    packed.replacePart(rels, strToU8(serialize(tree)));
  }
}
