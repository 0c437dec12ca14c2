// Which pages have headers and footers of their own, and which sections go on with those before them.
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { switchSetting } from '#docx/edit/review/track-setting.ts';
import { sectionPaths, writeSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { StoryKind } from '#docx/model/section.ts';
import { type HeaderOrFooter, headerStory, newHeader } from './edit-header.ts';

/** A header or footer by its place in the document. */
export interface HeaderPlace {
  readonly section: number;
  readonly side: HeaderOrFooter;
  readonly kind: StoryKind;
}

/** Even pages get headers and footers of their own, or the same as odd ones. */
export const differEvenPages = (on: boolean): WordCommand => switchSetting('evenAndOddHeaders', on);

const referenceIn = (section: LosslessNode | undefined, { side, kind }: HeaderPlace) =>
  section &&
  elements(section, `${side}Reference`).find(each => (attribute(each, 'type') ?? 'default') === kind);

/** Whether a section shows what the one before it has: without a header of its own, or as both name the same one. */
export function isLinked({ package: pkg, part }: WordDocumentModel, place: HeaderPlace): boolean {
  if (place.section === 0) return false;
  const sections = sectionPaths(storedTree(pkg, part)).slice(0, place.section + 1);
  const [own, ...before] = sections.map(path => referenceIn(path.at(-1), place)).reverse();
  return !own || attribute(own, 'id') === attribute(before.find(Boolean), 'id');
}

/** Has a section show what the one before it has, or gives it a copy of that to change. */
export const linkHeader =
  (place: HeaderPlace, linked: boolean): WordCommand =>
  edit => {
    const { section, side, kind } = place;
    if (linked) {
      const properties = writeSection(edit, section);
      const own = referenceIn(properties, place);
      if (own && section > 0) remove(properties, own);
      return undefined;
    }
    const before = headerStory(edit.document.model, section, side, kind);
    newHeader(edit, section, side, kind, before?.part);
    return undefined;
  };
