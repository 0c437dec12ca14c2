// What a protected document lets people do.
import { attr, child } from '#core/xml/node.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { isOff } from '#docx/read/markup.ts';
import { relatedRoot } from '#docx/read/scope.ts';

/** `trackedChanges`: every edit is tracked. Under the others the text stays as it is. */
export type Protection = 'readOnly' | 'comments' | 'trackedChanges' | 'forms';

/** The commands that a protected document lets through: those that end its protection. */
export const liftsProtection = new WeakSet<object>();

/** Nothing for a document that anybody may edit. */
export function protectionOf({ package: pkg, part }: WordDocumentModel): Protection | undefined {
  const protection = child(relatedRoot(pkg, part, 'settings'), 'documentProtection');
  const enforced = attr(protection, 'enforcement', '0');
  const mode = attr(protection, 'edit', 'none');
  if (!protection || isOff(enforced) || mode === 'none') return undefined;
  return mode as Protection;
}
