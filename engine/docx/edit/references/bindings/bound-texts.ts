// Content controls that are bound to data show the value of their store when a document opens, and give a text that was
// typed into them back to it when the document is saved.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { storedTree, writtenTree } from '#core/package/stored-trees.ts';
import { runText, textNodes } from '#docx/edit/text/run-text.ts';
import { TreeCopy, type TreePath } from '#docx/edit/tree/tree-copy.ts';
import { type BoundControl, bindingDisplay, boundControl, storedValue } from './binding-display.ts';
import { type BindingTarget, bindingTarget, targetValue, writeTarget } from './binding-target.ts';
import { storePart } from './data-stores.ts';

interface Binding {
  /** From the part's root to the control. */
  readonly path: TreePath;
  readonly control: BoundControl;
  /** The store's part, and the place in it that holds the value. */
  readonly store: string;
  readonly target: BindingTarget;
  /** The same for all controls of one value. */
  readonly key: string;
}

const STORIES = /\/(?:header|footer|footnotes|endnotes)$/;

const storiesOf = (pkg: OfficePackage, main: string): readonly string[] => {
  const links = pkg.relationships(main).filter(link => !link.external && STORIES.test(link.type));
  return [main, ...new Set(links.map(link => link.target))].filter(part => pkg.has(part));
};

const latin = new TextDecoder('latin1');
const binding = new WeakMap<object, boolean>();

/** Most documents have no such control: reading their text once tells. */
function mayBind(pkg: OfficePackage, part: string): boolean {
  const version = pkg.partVersion(part)!;
  let may = binding.get(version);
  if (may === undefined) binding.set(version, (may = latin.decode(pkg.bytes(part)).includes('dataBinding')));
  return may;
}

function bindingsIn(pkg: OfficePackage, part: string): readonly Binding[] {
  const found: Binding[] = [];
  const visit = (node: LosslessNode, path: TreePath) => {
    for (const each of elements(node)) {
      const own = [...path, each];
      const binding = hasLocalName(each, 'sdt') ? bindingOf(pkg, each, own) : undefined;
      if (binding) found.push(binding);
      visit(each, own);
    }
  };
  visit(storedTree(pkg, part), []);
  return found;
}

function bindingOf(pkg: OfficePackage, sdt: LosslessNode, path: TreePath): Binding | undefined {
  const properties = first(sdt, 'sdtPr');
  const said = first(properties, 'dataBinding');
  const control = said && boundControl(properties!);
  const store = control && storePart(pkg, attribute(said, 'storeItemID') ?? '');
  if (store === undefined) return undefined;
  const mappings = attribute(said, 'prefixMappings') ?? '';
  const xpath = attribute(said, 'xpath') ?? '';
  const target = bindingTarget(storedTree(pkg, store), xpath, mappings);
  return target && { path, control: control!, store, target, key: `${store} ${xpath}` };
}

/** What holds the control's text: its content, or the one paragraph in it or its cell; nothing for richer content. */
function textHolder(control: LosslessNode): LosslessNode | undefined {
  const content = first(control, 'sdtContent');
  if (!content) return undefined;
  if (elements(content, 'r').length > 0)
    return elements(content).every(each => localName(each) !== 'p') ? content : undefined;
  const [cell, ...cells] = elements(content, 'tc');
  const [paragraph, ...others] = elements(cell && cells.length === 0 ? cell : content).filter(
    each => !hasLocalName(each, 'tcPr'),
  );
  return paragraph && hasLocalName(paragraph, 'p') && others.length === 0 ? paragraph : undefined;
}

/** As it reads with every tracked change accepted. */
const textIn = (holder: LosslessNode): string =>
  elements(holder)
    .map(each => {
      if (hasLocalName(each, 'r')) return runText(each);
      return /^(?:del|moveFrom)$/.test(localName(each)) ? '' : textIn(each);
    })
    .join('');

/** The package with the present values in its controls; the same one where all show them already. */
export function withBoundTexts(pkg: OfficePackage, main: string): OfficePackage {
  const versions = pkg.partVersions();
  let isSame = true;
  for (const part of storiesOf(pkg, main)) {
    if (!mayBind(pkg, part)) continue;
    const copy = new TreeCopy(storedTree(pkg, part));
    let changed = false;
    for (const binding of bindingsIn(pkg, part)) {
      const shown = bindingDisplay(binding.control, targetValue(binding.target));
      const holder = textHolder(binding.path.at(-1)!);
      if (shown === undefined || !holder || textIn(holder) === shown) continue;
      showText(copy.own(binding.path), shown);
      changed = true;
    }
    if (!changed) continue;
    versions[pkg.partName(part)] = writtenTree(copy.root, pkg.partData(part));
    isSame = false;
  }
  return isSame ? pkg : OfficePackage.fromParts(versions, { template: pkg });
}

/** In the look of the text before it; that of a prompt goes with the prompt. */
function showText(control: LosslessNode, text: string): void {
  const holder = textHolder(control)!;
  const properties = first(control, 'sdtPr')!;
  const prompt = first(properties, 'showingPlcHdr');
  if (prompt) remove(properties, prompt);
  const run = walk(holder, 'r')[0];
  const look = first(prompt ? properties : run, 'rPr');
  const prefix = control.name.slice(0, Math.max(0, control.name.indexOf(':')));
  const kept = elements(holder, 'pPr');
  const written = create(run?.name ?? `${prefix}:r`, {}, [
    ...(look ? [cloneTree(look)] : []),
    ...textNodes(prefix, text),
  ]);
  opened(holder).children = [...kept, written];
}

/** What each value's controls showed when the document was opened; some show more than their store says. */
function textsAtOpening(
  pkg: OfficePackage,
  parts: readonly string[],
): ReadonlyMap<string, readonly string[]> {
  const texts = new Map<string, readonly string[]>();
  for (const { path, control, target, key } of parts.flatMap(part => bindingsIn(pkg, part))) {
    const holder = textHolder(path.at(-1)!);
    const shown = bindingDisplay(control, targetValue(target)) ?? (holder && textIn(holder));
    if (shown !== undefined) texts.set(key, [...(texts.get(key) ?? []), shown]);
  }
  return texts;
}

/** The package with every text that was typed into a control in the control's store. */
export function withStoredValues(pkg: OfficePackage, main: string, before: OfficePackage): OfficePackage {
  const edited = storiesOf(pkg, main).filter(
    part => before.has(part) && before.partVersion(part) !== pkg.partVersion(part) && mayBind(before, part),
  );
  const stores = new Map<string, TreeCopy>();
  const shown = textsAtOpening(before, edited);
  for (const binding of edited.flatMap(part => bindingsIn(pkg, part))) {
    const { store, target, control, path, key } = binding;
    const sdt = path.at(-1)!;
    const holder = textHolder(sdt);
    const stored = targetValue(target);
    if (!holder || shown.get(key)?.includes(textIn(holder))) continue;
    const isEmptied = first(first(sdt, 'sdtPr'), 'showingPlcHdr') !== undefined;
    const text = isEmptied ? '' : storedValue(control, textIn(holder), first(sdt, 'sdtPr')!, stored);
    if (text === undefined || stored === text) continue;
    const copy = stores.get(store) ?? new TreeCopy(storedTree(pkg, store));
    stores.set(store, copy);
    // An element with a bound attribute may hold others that are bound too.
    const element = target.attribute === undefined ? copy.own(target.path) : copy.open(target.path);
    writeTarget(element, target, text);
  }
  if (stores.size === 0) return pkg;
  const versions = pkg.partVersions();
  for (const [store, { root }] of stores)
    versions[pkg.partName(store)] = writtenTree(root, pkg.partData(store));
  return OfficePackage.fromParts(versions, { template: pkg });
}
