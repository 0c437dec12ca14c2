// Sections often go on with the headers and footers of the one before. Where an edit takes that one away, the next
// gets them: nobody who deletes a section break means the headers.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { anyLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { sectionPaths } from '#docx/edit/sections/section-properties.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordEdit } from './word-edit.ts';

const REFERENCES = ['headerReference', 'footerReference'];

export function keepHeaders(edit: WordEdit): void {
  const { document } = edit;
  if (document.story.address !== BODY || (document.model.sections?.length ?? 0) < 2) return;
  const blocks = elements(edit.current(document.body)).length;
  if (blocks >= elements(document.body).length) return;
  const before = sectionPaths(document.tree);
  const left = sectionPaths(edit.tree).map(path => path.at(-1)!);
  const gone = before.length - left.length;
  if (gone <= 0) return;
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
