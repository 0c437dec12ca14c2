// How runs of slides look: as all characters of drawn objects, and with their links.
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import {
  characterKeys,
  isSameCharacters,
  isSameValue,
  patchCharacters,
  type TextWriting,
} from '#drawing/write/characters.ts';

/** A run's look with its links. */
export interface RunLook extends CharacterLook {
  readonly hyperlink?: SlideLink;
  readonly hyperlinkColor?: 'tx';
  readonly hoverHyperlink?: SlideLink;
}

/** What writers of text need from the part that holds it. */
export interface TextPart extends TextWriting {
  /** The element of a link; the relationship that it needs is made. */
  readonly link: (name: string, link: SlideLink) => LosslessNode;
}

const links = [
  { key: 'hyperlink', keys: ['hyperlink', 'hyperlinkColor'], name: 'hlinkClick' },
  { key: 'hoverHyperlink', keys: ['hoverHyperlink'], name: 'hlinkMouseOver' },
] as const;

const isSameLink = (keys: readonly (keyof RunLook)[], one: RunLook, other: RunLook) =>
  keys.every(key => isSameValue(one[key], other[key]));

/** Writes into run properties everything in which two looks differ; what both state alike stays as it is stored. */
export function patchRunProperties(
  properties: LosslessNode,
  before: RunLook,
  after: RunLook,
  part: TextPart,
): void {
  patchCharacters(properties, before, after, part);
  for (const { key, keys, name } of links) {
    if (isSameLink(keys, before, after)) continue;
    const link = after[key];
    if (link === undefined) removeChildren(properties, name);
    else setChild(properties, part.link(`a:${name}`, link));
  }
}

/** Whether two looks are written alike. */
export const isSameLook = (one: RunLook, other: RunLook): boolean =>
  isSameCharacters(one, other) && links.every(({ keys }) => isSameLink(keys, one, other));

/** Every value that a run can have. */
export const runLookKeys: readonly (keyof RunLook)[] = [
  ...characterKeys,
  ...links.flatMap(({ keys }) => keys),
];
