// What a document says about who may change it.
import { attr, child } from '#core/xml/node.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { isOn } from '#docx/read/markup.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * `trackedChanges`: every edit is tracked, and nobody accepts or rejects one. Under the others only those places can
 * be edited that the document leaves open.
 */
export type Protection = 'readOnly' | 'comments' | 'trackedChanges' | 'forms';

const modes: ReadonlySet<string> = new Set<Protection>(['readOnly', 'comments', 'trackedChanges', 'forms']);

/** Nothing for a document that anybody may edit. */
export function protectionOf({ package: pkg, part }: WordDocumentModel): Protection | undefined {
  const protection = child(relatedRoot(pkg, part, 'settings'), 'documentProtection');
  const mode = attr(protection, 'edit');
  const isEnforced = /^(?:1|true|on)$/i.test(attr(protection, 'enforcement'));
  return isEnforced && modes.has(mode) ? (mode as Protection) : undefined;
}

/** Whether fields to be filled are grey in the window. */
export function shadesForms({ package: pkg, part }: WordDocumentModel): boolean {
  return !isOn(child(relatedRoot(pkg, part, 'settings'), 'doNotShadeFormData'));
}

/** Whether the author asks everybody to leave the file as it is unless they have to change it. */
export function recommendsReadOnly({ package: pkg, part }: WordDocumentModel): boolean {
  const protection = child(relatedRoot(pkg, part, 'settings'), 'writeProtection');
  return /^(?:1|true|on)$/i.test(attr(protection, 'recommended'));
}

export const protectedError = (): UserFacingError =>
  new UserFacingError(tr('This document is protected. To change it, choose Review ▸ Stop Protection.'));
