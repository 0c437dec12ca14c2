// Whether the document asks for changes to be tracked.
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { child } from '#core/xml/node.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { isOn } from '#docx/read/markup.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import { SETTINGS_ORDER } from './settings-order.ts';

/** Whether a setting of the document is on. */
export const hasSetting = ({ package: pkg, part }: WordDocumentModel, name: string): boolean =>
  isOn(child(relatedRoot(pkg, part, 'settings'), name));

export const tracksChanges = (model: WordDocumentModel): boolean => hasSetting(model, 'trackRevisions');

export const trackChanges = (on: boolean): WordCommand => switchSetting('trackRevisions', on);

/** What is tracked from now on: whether changes are at all, and which of them. */
const trackingSettings = ['trackRevisions', 'doNotTrackFormatting', 'doNotTrackMoves'];

/** What another state of the document says of tracking holds here, too; nothing where it does already. */
export function trackAsIn(now: WordDocumentModel, here: WordDocumentModel): WordCommand | undefined {
  const others = trackingSettings.filter(name => hasSetting(now, name) !== hasSetting(here, name));
  if (others.length === 0) return undefined;
  return together(...others.map(name => switchSetting(name, hasSetting(now, name))));
}

/** Turns a setting of the document on, or takes it out. */
export const switchSetting =
  (name: string, on: boolean): WordCommand =>
  edit => {
    setSetting(writeMainPart(edit, 'settings'), name, on ? {} : undefined);
    return undefined;
  };

/** Puts a setting at its place in the settings' root; without attributes there is none any more. */
export function setSetting(
  root: LosslessNode,
  name: string,
  attributes: Readonly<Record<string, string | number>> | undefined,
): void {
  for (const each of elements(root, name)) remove(root, each);
  if (!attributes) return;
  const prefix = prefixOfRoot(root);
  const named = (local: string) => `${prefix}:${local}`;
  const entries = Object.entries(attributes).map(([key, value]) => [named(key), value] as const);
  const rank = SETTINGS_ORDER.indexOf(name);
  const later = first({
    ...root,
    children: root.children.filter(
      each => typeof each !== 'string' && SETTINGS_ORDER.indexOf(localName(each)) > rank,
    ),
  });
  const { children } = opened(root);
  const at = later ? children.indexOf(later) : children.length;
  children.splice(at, 0, create(named(name), Object.fromEntries(entries)));
}
