// Reads what a worksheet says of its protection.
import { attr, attrIfAny, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import {
  type PasswordVerifier,
  type ProtectionOption,
  protectionOptions,
  type SheetProtection,
} from '#xlsx/model/sheet.ts';
import { rangesIn } from './ranges.ts';

/** Allowed on a protected sheet that doesn't say otherwise. */
export const usuallyAllowed: readonly ProtectionOption[] = [
  'objects',
  'scenarios',
  'selectLockedCells',
  'selectUnlockedCells',
];

/** The protection of a worksheet's root element; nothing when the sheet isn't protected. */
export function readSheetProtection(root: XmlNode): SheetProtection | undefined {
  const node = child(root, 'sheetProtection');
  // The element alone doesn't protect: without a true `sheet` attribute its password and options
  // are ignored.
  if (!booleanAttr(node, 'sheet')) return undefined;
  // The attributes tell what is locked, so their sense is turned round: `objects="1"` gives false,
  // `objects="0"` true. Where the attribute is absent, `usuallyAllowed` decides, which forbids any
  // option not in that list.
  const allowed = (option: ProtectionOption) => {
    const locked = booleanAttr(node, option);
    return locked === undefined ? usuallyAllowed.includes(option) : !locked;
  };
  const allow = Object.fromEntries(protectionOptions.map(option => [option, allowed(option)]));
  // One entry may cover several areas, since `sqref` is a list; pieces that can't be parsed are
  // dropped and the entry stays. Of a security descriptor, just its presence is kept.
  const ranges = children(child(root, 'protectedRanges'), 'protectedRange').map(each => ({
    name: attr(each, 'name'),
    ranges: rangesIn(attr(each, 'sqref')),
    password: readVerifier(each),
    restricted: attrIfAny(each, 'securityDescriptor') !== undefined,
  }));
  return { allow: allow as SheetProtection['allow'], password: readVerifier(node), ranges };
}

function readVerifier(node: XmlNode | undefined): PasswordVerifier | undefined {
  const hashValue = attrIfAny(node, 'hashValue');
  const legacy = attrIfAny(node, 'password');
  // Either form is enough for a verifier, and both are kept when both are there. Undefined means
  // that no password was set.
  if (hashValue === undefined && legacy === undefined) return undefined;
  return {
    algorithmName: attrIfAny(node, 'algorithmName'),
    hashValue,
    saltValue: attrIfAny(node, 'saltValue'),
    spinCount: numberAttr(node, 'spinCount'),
    legacy,
  };
}
