// Writes what isn't seen of a drawn object: its name, its texts for screen readers, what it forbids.

import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, isBlank, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { identityHolder } from './object-parts.ts';

/** Sets a text of an identity; null or nothing to say takes it away. */
export function writeIdentityText(identity: LosslessNode, name: string, value: string | null): void {
  if (value === null || (value === '' && name !== 'name')) removeAttribute(identity, name);
  else setAttribute(identity, name, value);
}

/** Hides an object, or shows it again. */
export function writeHidden(identity: LosslessNode, hidden: boolean): void {
  if (hidden) setAttribute(identity, 'hidden', '1');
  else removeAttribute(identity, 'hidden');
}

const decorativeUri = '{C183D7F6-B498-43B3-948B-1728B52AA6E4}';
const decorativeNamespace = 'http://schemas.microsoft.com/office/drawing/2017/decorative';

/** Marks an object as one that screen readers pass over. */
export function writeDecorative(identity: LosslessNode, decorative: boolean): void {
  const [mark] = walk(identity, 'decorative');
  if (mark !== undefined) setAttribute(mark, 'val', decorative ? '1' : '0');
  else if (decorative) {
    const element = create('adec:decorative', { 'xmlns:adec': decorativeNamespace, val: 1 });
    const list = opened(ensure(identity, 'a:extLst'));
    list.children.push(create('a:ext', { uri: decorativeUri }, [element]));
  }
  if (decorative) removeAttribute(identity, 'descr');
}

const holders: Readonly<Record<string, readonly [holder: string, locks: string]>> = {
  sp: ['cNvSpPr', 'a:spLocks'],
  wsp: ['cNvSpPr', 'a:spLocks'],
  pic: ['cNvPicPr', 'a:picLocks'],
  grpSp: ['cNvGrpSpPr', 'a:grpSpLocks'],
  wgp: ['cNvGrpSpPr', 'a:grpSpLocks'],
  cxnSp: ['cNvCxnSpPr', 'a:cxnSpLocks'],
  graphicFrame: ['cNvGraphicFramePr', 'a:graphicFrameLocks'],
};

/** Switches what an object forbids on or off, by the names of the file's flags. */
export function writeLocks(object: LosslessNode, flags: Readonly<Record<string, boolean>>): void {
  const found = holders[localName(object)];
  const wrapper = identityHolder(object);
  if (found === undefined || (wrapper === object && !/^w/.test(localName(object)))) return;
  // Lines of Word documents are shapes with the properties of a connector.
  const [name, locksName] = first(wrapper, 'cNvCnPr') ? ['cNvCnPr', 'a:cxnSpLocks'] : found;
  writeLocksIn(wrapper, sameNamespace(wrapper, name), locksName, flags);
}

/** The same in an element that stands anywhere, such as the frame around a drawing of a Word document. */
export function writeLocksIn(
  wrapper: LosslessNode,
  holderName: string,
  locksName: string,
  flags: Readonly<Record<string, boolean>>,
): void {
  const isNeeded = Object.values(flags).includes(true);
  const holder = first(wrapper, holderName.slice(holderName.indexOf(':') + 1));
  const existing = first(holder, locksName.slice(2));
  if (existing === undefined && !isNeeded) return;
  const locks = existing ?? ensure(ensure(wrapper, holderName), locksName);
  for (const [name, on] of Object.entries(flags)) {
    if (on) setAttribute(locks, name, '1');
    else removeAttribute(locks, name);
  }
  if (isBlank(locks) && holder !== undefined && elements(locks).length === 0) remove(holder, locks);
}

/** The flags that together lock an object. */
export function objectLocks(object: LosslessNode, locked: boolean): Readonly<Record<string, boolean>> {
  const flags = { noGrp: locked, noMove: locked, noResize: locked, noSelect: locked };
  return localName(object) === 'graphicFrame' ? flags : { ...flags, noRot: locked };
}
