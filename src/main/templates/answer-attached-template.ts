// Answers pages that use the template of a Word document: its pieces are read once the person agrees.
import { lstat } from 'node:fs/promises';
import { basename } from 'node:path';
import type { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import { FileAccessCancelled, type FileConsent } from '#main/files/picked/file-consent.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import { attachedTemplateLimit, attachedTemplatePath, writeAttachedTemplate } from './attached-template.ts';

export function answerAttachedTemplate(
  messages: Pick<Messages, 'answer'>,
  registry: DocumentRegistry,
  consent: FileConsent,
): void {
  // Null tells the page that no usable template stands at the target. A name without bytes says
  // that the file exists but the person hasn't agreed to its being read.
  messages.answer(IPC.attachedTemplate, async ({ target, ask }, { window }) => {
    const path = attachedTemplatePath(target);
    // `lstat` looks at the entry itself, so a symbolic link fails `isFile` even when a template
    // lies behind it; a missing file ends in null too.
    const file = path === null ? undefined : await lstat(path).catch(() => undefined);
    if (path === null || !file?.isFile() || file.size > attachedTemplateLimit) return null;
    const name = basename(path);
    try {
      if (ask) await consent.ask(path, window);
      // With `ask` set, getting here means that `consent.ask` didn't throw, so `isGiven` is looked
      // up only for a silent request.
      return ask || (await consent.isGiven(path)) ? { name, bytes: await readBytes(path) } : { name };
    } catch (error) {
      if (error instanceof FileAccessCancelled) return { name };
      throw error;
    }
  });
  messages.answer(IPC.writeAttachedTemplate, ({ target, bytes }) =>
    writeAttachedTemplate(target, bytes, {
      allowed: path => consent.isGiven(path),
      // A document counts under either of its paths, but only while it has unsaved changes.
      openWithChanges: path =>
        registry.all().some(doc => doc.dirty && (doc.filePath === path || doc.openedAs?.path === path)),
    }),
  );
}
