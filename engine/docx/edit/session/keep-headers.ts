// Sections often go on with the headers and footers of the one before. Where an edit takes that one away, the next
// gets them: nobody who deletes a section break means the headers, or the first page's number.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { sectionPaths } from '#docx/edit/sections/section-properties.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordEdit } from './word-edit.ts';

const REFERENCES = ['headerReference', 'footerReference'];

export function keepHeaders(edit: WordEdit): void {
  const { document } = edit;
  if (document.story.address !== BODY || (document.model.sections?.length ?? 0) < 2) return;
  const blocks = elements(edit.current(document.body)).length;
  if (blocks >= elements(document.body).length) return;
  const before = sectionPaths(document.tree);
  if (before.length <= sectionPaths(edit.tree).length) return;
  keepFirstNumber(edit, before);
  const left = sectionPaths(edit.tree).map(path => path.at(-1)!);
  const gone = before.length - left.length;
  const isSame = (node: LosslessNode, at: number) => serialize(node) === serialize(before[at]!.at(-1)!);
  const firstOther = left.findIndex((node, at) => !isSame(node, at));
  const next = firstOther < 0 ? left.length - 1 : firstOther;
  const path = before[next + gone]!;
  const wanted = referencesOf(before.slice(0, next + gone + 1).map(each => each.at(-1)!));
  const shown = referencesOf(left.slice(0, next + 1));
  const missing = [...wanted].filter(([kind, reference]) => idOf(shown.get(kind)) !== idOf(reference));
  if (missing.length === 0) return;
  const section = left[next] === path.at(-1) ? edit.own(path) : left[next]!;
  opened(section).children.unshift(...missing.map(([, reference]) => cloneTree(reference)));
}

/** Pages that are joined with the next section's still begin with their own number, unless that has one too. */
function keepFirstNumber(edit: WordEdit, before: readonly TreePath[]): void {
  const { document, prefix } = edit;
  const left = new Set(sectionPaths(edit.tree).map(path => path.at(-1)!));
  const isLeft = (path: TreePath) => left.has(path.at(-1)!);
  const lost = before.findIndex(path => !isLeft(path));
  const next = before.slice(lost).find(isLeft);
  const start = startOf(before[lost]);
  if (!next || !start || startOf(next)) return;
  const blocks = elements(document.body);
  const firstBlock = blocks[lost === 0 ? 0 : blocks.indexOf(before[lost - 1]![2]!) + 1]!;
  if (!elements(edit.current(document.body)).includes(edit.current(firstBlock))) return;
  setAttribute(ensure(edit.own(next), `${prefix}:pgNumType`), `${prefix}:start`, start);
}

const startOf = (path: TreePath | undefined) => attribute(first(path?.at(-1), 'pgNumType'), 'start');

/** What the last of some sections shows, by side and kind of page. */
function referencesOf(sections: readonly LosslessNode[]): ReadonlyMap<string, LosslessNode> {
  const references = sections.flatMap(section =>
    elements(section).filter(each => anyLocalName(each, REFERENCES)),
  );
  return new Map(
    references.map(each => [`${localName(each)} ${attribute(each, 'type') ?? 'default'}`, each]),
  );
}

const idOf = (reference: LosslessNode | undefined) => reference && attribute(reference, 'id');
