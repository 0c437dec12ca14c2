// Content controls that are bound to data show the value of their store: when a document opens, and whenever an edit
// changes it there or in another control of the same value.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, prefixOf } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { storedTree, writtenTree } from '#core/package/stored-trees.ts';
import { runText, textNodes } from '#docx/edit/text/run-text.ts';
import { TreeCopy, type TreePath } from '#docx/edit/tree/tree-copy.ts';
import { ownPrompt } from '#docx/edit/typing/placeholders.ts';
import { type BoundControl, bindingDisplay, boundControl, storedValue } from './binding-display.ts';
import { type BindingTarget, bindingTarget, targetValue, writeTarget } from './binding-target.ts';
import { storePart } from './data-stores.ts';
import { withPropertyPlaces } from './property-places.ts';

interface Binding {
  /** From the part's root to the control. */
  readonly path: TreePath;
  readonly control: BoundControl;
  /** The store's part, and the place in it that holds the value. */
  readonly store: string;
  readonly target: BindingTarget;
  /** How the control names the place: the same for all controls of one value. */
  readonly xpath: string;
  readonly mappings: string;
}

const STORIES = /\/(?:header|footer|footnotes|endnotes)$/;

const storiesOf = (pkg: OfficePackage, main: string): readonly string[] => {
  const links = pkg.relationships(main).filter(link => !link.external && STORIES.test(link.type));
  return [main, ...new Set(links.map(link => link.target))].filter(part => pkg.has(part));
};

const latin = new TextDecoder('latin1');

/** Most documents have no such control: reading a version of their text once tells. */
const mayBind = remembered((_version: object, pkg: OfficePackage, part: string): boolean =>
  latin.decode(pkg.bytes(part)).includes('dataBinding'),
);

const isBound = (node: LosslessNode) => walkShared(node, 'dataBinding').length > 0;

function bindingsIn(pkg: OfficePackage, part: string): readonly Binding[] {
  const found: Binding[] = [];
  const visit = (node: LosslessNode, path: TreePath) => {
    for (const each of elements(node)) {
      if (!isBound(each)) continue;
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
  return target && { path, control: control!, store, target, xpath, mappings };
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

/** Gives each bound control of the parts to `write`, with a way to a copy of it that may change. */
function withControls(
  pkg: OfficePackage,
  parts: readonly string[],
  write: (binding: Binding, own: () => LosslessNode) => void,
): OfficePackage {
  const versions = pkg.partVersions();
  let isSame = true;
  for (const part of parts) {
    const copy = new TreeCopy(storedTree(pkg, part));
    let changed = false;
    for (const binding of bindingsIn(pkg, part))
      write(binding, () => {
        changed = true;
        return copy.own(binding.path);
      });
    if (!changed) continue;
    versions[pkg.partName(part)] = writtenTree(copy.root, pkg.partData(part));
    isSame = false;
  }
  return isSame ? pkg : OfficePackage.fromParts(versions, { template: pkg });
}

/** The package with the present values in its controls; the same one where all show them already. */
export function withBoundTexts(stored: OfficePackage, main: string): OfficePackage {
  const bound = storiesOf(stored, main).filter(part => mayBind(stored.partVersion(part)!, stored, part));
  const bindings = bound.flatMap(part => walkShared(storedTree(stored, part), 'dataBinding'));
  return withControls(withPropertyPlaces(stored, bindings), bound, (binding, own) => {
    const shown = otherText(binding);
    if (shown !== undefined) showText(own(), shown);
  });
}

/** What the control's store has it show, where it shows something else. */
function otherText({ control, target, path }: Binding): string | undefined {
  const shown = bindingDisplay(control, targetValue(target));
  const holder = textHolder(path.at(-1)!);
  return holder && textIn(holder) !== shown ? shown : undefined;
}

/**
 * Takes controls off their data where tracked changes in them lead to another text. A document made of two versions has the
 * data of one: opened again, its controls would show that, and lose the changes.
 */
export const withChangesUnbound = (pkg: OfficePackage, main: string): OfficePackage =>
  withControls(pkg, storiesOf(pkg, main), (binding, own) => {
    const content = elements(textHolder(binding.path.at(-1)!));
    const isTracked = content.some(each => /^(?:ins|del|moveFrom|moveTo)$/.test(localName(each)));
    if (!isTracked || otherText(binding) === undefined) return;
    const properties = first(own(), 'sdtPr')!;
    remove(properties, first(properties, 'dataBinding')!);
  });

/** In the look of the text before it; that of a prompt goes with the prompt. */
function showText(control: LosslessNode, text: string): void {
  const holder = textHolder(control)!;
  const properties = first(control, 'sdtPr')!;
  const prompt = first(properties, 'showingPlcHdr');
  if (prompt) remove(properties, prompt);
  const run = walk(holder, 'r')[0];
  const look = first(prompt ? properties : run, 'rPr');
  const prefix = prefixOf(control);
  const kept = elements(holder, 'pPr');
  const written = create(run?.name ?? `${prefix}:r`, {}, [
    ...(look ? [cloneTree(look)] : []),
    ...textNodes(prefix, text),
  ]);
  opened(holder).children = [...kept, written];
}

/** Where a value is kept: the same for all controls that show it. */
const keyOf = ({ store, xpath }: Binding) => `${store} ${xpath}`;

interface ChangedControl {
  readonly binding: Binding;
  /** The controls of the same value that the part had before. */
  readonly earlier: readonly LosslessNode[];
  /** All of those are there still: this one was pasted or put in, maybe with the value of another document. */
  readonly isNew: boolean;
}

function changedControls(pkg: OfficePackage, part: string, before: OfficePackage): readonly ChangedControl[] {
  if (!before.has(part) || before.partVersion(part) === pkg.partVersion(part)) return [];
  const known = new Set(walkShared(storedTree(before, part), 'sdt'));
  const changed = bindingsIn(pkg, part).filter(({ path }) => !known.has(path.at(-1)!));
  if (changed.length === 0) return [];
  const shown = Map.groupBy(bindingsIn(before, part), keyOf);
  const present = new Set(walkShared(storedTree(pkg, part), 'sdt'));
  return changed.map(binding => {
    const earlier = (shown.get(keyOf(binding)) ?? []).map(({ path }) => path.at(-1)!);
    return { binding, earlier, isNew: earlier.every(each => present.has(each)) };
  });
}

/** What the control's store is to hold now; nothing where nobody typed into the control. */
function typedValue({ binding, earlier, isNew }: ChangedControl): string | undefined {
  const sdt = binding.path.at(-1)!;
  const holder = textHolder(sdt);
  const before = earlier.map(textHolder);
  if (!holder || isNew || before.some(each => each && textIn(each) === textIn(holder))) return undefined;
  const properties = first(sdt, 'sdtPr')!;
  const isEmptied = first(properties, 'showingPlcHdr') !== undefined;
  return isEmptied
    ? ''
    : storedValue(binding.control, textIn(holder), properties, targetValue(binding.target));
}

/**
 * The package after an edit of `before`, with what was typed into a control in its store, and each changed value in all
 * its controls. Those of values that nobody changed stay as they are: some show more than their store says.
 */
export function withSameValues(pkg: OfficePackage, main: string, before: OfficePackage): OfficePackage {
  const stories = storiesOf(pkg, main).filter(part => isBound(storedTree(pkg, part)));
  if (stories.length === 0) return pkg;
  const changes = stories.flatMap(part => changedControls(pkg, part, before));
  const typed = changes.flatMap((change): [Binding, string][] => {
    const value = typedValue(change);
    return value === undefined ? [] : [[change.binding, value]];
  });
  const stored = withValues(pkg, typed);
  const writers = new Set(typed.map(([{ path }]) => path.at(-1)!));
  const newcomers = new Set(
    changes.filter(({ isNew }) => isNew).map(({ binding: { path } }) => path.at(-1)!),
  );
  return withControls(stored, stories, (binding, own) => {
    const value = targetValue(binding.target);
    const sdt = binding.path.at(-1)!;
    const holder = textHolder(sdt);
    const isSaid = valueIn(before, binding) === value && !(newcomers.has(sdt) && value !== '');
    if (!holder || writers.has(sdt) || isSaid) return;
    const shown = bindingDisplay(binding.control, value);
    if (shown === textIn(holder) || (shown === undefined && value !== '')) return;
    if (shown === undefined) askForText(own(), stored, main);
    else showText(own(), shown);
  });
}

/** What a control's store held in an earlier version of the document; an edit may make the place for a value. */
function valueIn(pkg: OfficePackage, { store, xpath, mappings }: Binding): string {
  const target = pkg.has(store) ? bindingTarget(storedTree(pkg, store), xpath, mappings) : undefined;
  return target ? targetValue(target) : '';
}

function withValues(pkg: OfficePackage, values: readonly [Binding, string][]): OfficePackage {
  const stores = new Map<string, TreeCopy>();
  for (const [{ store, target }, value] of values) {
    if (targetValue(target) === value) continue;
    const copy = stores.get(store) ?? new TreeCopy(storedTree(pkg, store));
    stores.set(store, copy);
    // An element with a bound attribute may hold others that are bound too.
    const element = target.attribute === undefined ? copy.own(target.path) : copy.open(target.path);
    writeTarget(element, target, value);
  }
  if (stores.size === 0) return pkg;
  const versions = pkg.partVersions();
  for (const [store, { root }] of stores)
    versions[pkg.partName(store)] = writtenTree(root, pkg.partData(store));
  return OfficePackage.fromParts(versions, { template: pkg });
}

/** A control without a value shows its prompt. */
function askForText(control: LosslessNode, pkg: OfficePackage, main: string): void {
  const properties = first(control, 'sdtPr')!;
  if (first(properties, 'showingPlcHdr')) return;
  const holder = textHolder(control)!;
  const prompt = ownPrompt(pkg, main, properties, prefixOf(control));
  opened(holder).children = [...elements(holder, 'pPr'), prompt];
}
