// Writes what isn't seen of a shape: its name, its texts for screen readers, what it forbids.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensureChild, isBlank } from '#drawing/write/children.ts';
import { identityOf } from '#pptx/edit/shapes/edit-shape.ts';

/** Sets a text of a shape's identity; null or nothing to say takes it away. */
export function writeIdentityText(shape: LosslessNode, name: string, value: string | null): void {
  const identity = identityOf(shape);
  if (value === null || (value === '' && name !== 'name')) removeAttribute(identity, name);
  else setAttribute(identity, name, value);
}

/** Hides a shape, or shows it again. */
export function writeHidden(shape: LosslessNode, hidden: boolean): void {
  if (hidden) setAttribute(identityOf(shape), 'hidden', '1');
  else removeAttribute(identityOf(shape), 'hidden');
}

const decorativeUri = '{C183D7F6-B498-43B3-948B-1728B52AA6E4}';
const decorativeNamespace = 'http://schemas.microsoft.com/office/drawing/2017/decorative';

/** Marks a shape as one that screen readers pass over. */
export function writeDecorative(shape: LosslessNode, decorative: boolean): void {
  const identity = identityOf(shape);
  const [mark] = walk(identity, 'decorative');
  if (mark !== undefined) setAttribute(mark, 'val', decorative ? '1' : '0');
  else if (decorative) {
    const element = create('adec:decorative', { 'xmlns:adec': decorativeNamespace, val: 1 });
    const list = ensureChild(identity, 'a:extLst');
    list.children.push(create('a:ext', { uri: decorativeUri }, [element]));
    openEmpty(list);
  }
  if (decorative) removeAttribute(identity, 'descr');
}

function openEmpty(node: LosslessNode): void {
  if (node.open.endsWith('/>')) {
    node.open = `${node.open.slice(0, -2).trimEnd()}>`;
    node.close = `</${node.name}>`;
  }
}

const holders: Readonly<Record<string, readonly [wrapper: string, holder: string, locks: string]>> = {
  sp: ['nvSpPr', 'p:cNvSpPr', 'a:spLocks'],
  pic: ['nvPicPr', 'p:cNvPicPr', 'a:picLocks'],
  grpSp: ['nvGrpSpPr', 'p:cNvGrpSpPr', 'a:grpSpLocks'],
  cxnSp: ['nvCxnSpPr', 'p:cNvCxnSpPr', 'a:cxnSpLocks'],
  graphicFrame: ['nvGraphicFramePr', 'p:cNvGraphicFramePr', 'a:graphicFrameLocks'],
};

/** Switches what a shape forbids on or off, by the names of the file's flags. */
export function writeLocks(shape: LosslessNode, flags: Readonly<Record<string, boolean>>): void {
  const found = holders[localName(shape)];
  const wrapper = found && first(shape, found[0]);
  if (found === undefined || wrapper === undefined) return;
  const isNeeded = Object.values(flags).includes(true);
  const holder = first(wrapper, found[1].slice(2));
  const existing = first(holder, found[2].slice(2));
  if (existing === undefined && !isNeeded) return;
  const locks = existing ?? ensureChild(ensureChild(wrapper, found[1]), found[2]);
  for (const [name, on] of Object.entries(flags)) {
    if (on) setAttribute(locks, name, '1');
    else removeAttribute(locks, name);
  }
  if (isBlank(locks) && holder !== undefined && elements(locks).length === 0) remove(holder, locks);
}

/** The flags that together lock a shape as an object. */
export function objectLocks(shape: LosslessNode, locked: boolean): Readonly<Record<string, boolean>> {
  const flags = { noGrp: locked, noMove: locked, noResize: locked, noSelect: locked };
  return localName(shape) === 'graphicFrame' ? flags : { ...flags, noRot: locked };
}
