// Keeps an open document as a template beside it. The document goes on as it was.
import { basename, join } from 'node:path';
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { first } from '#core/lossless/find.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { withModifyVerifier } from '#main/documents/passwords/modify-password.ts';
import { type Desk, windowFor } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { asFormat } from '#main/documents/saving/package-format.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { isMacroEnabledPackage, templateFormat } from './template-format.ts';

/** The package as a template with this extension. */
async function templateOf(document: Uint8Array, extension: string): Promise<Uint8Array> {
  const pkg = new OfficePackage(await asFormat(document, extension), undefined, { keepBytes: true });
  const parts = new StagedParts(pkg);
  const main = parts.related('', 'officeDocument');
  const settings = extension.startsWith('dot') && main ? parts.related(main, 'settings') : undefined;
  const root = settings && first(parts.write(settings));
  // The document's own id: all that is made from the template would bear it.
  if (root) removeChildren(root, 'docId');
  return changedPackage(pkg, parts).toBytesView();
}

/**
 * Asks for the name, first in the person's folder for templates; `document` holds the unsaved edits. False when no name
 * was given.
 */
export async function saveAsTemplate(
  desk: Desk,
  doc: DocumentRecord,
  document: Uint8Array,
  folder: string,
): Promise<boolean> {
  if (!isOffice(doc.kind)) throw new UserFacingError(tr('“{name}” can’t be a template.', { name: doc.name }));
  const { extension, label } = templateFormat(doc.kind, isMacroEnabledPackage(document));
  const path = await desk.dialogs.save(windowFor(desk, doc), {
    title: tr('Save as Template'),
    path: join(folder, `${doc.name.replace(/(?<=.)\.[^.]*$/, '')}.${extension}`),
    filters: [{ name: label, extensions: [extension] }],
    endings: [extension],
  });
  if (path === undefined) return false;
  if (desk.registry.byPath(path)) {
    throw new UserFacingError(
      tr('"{name}" is open in another tab. Close that tab first, or save under a different name.', {
        name: basename(path),
      }),
    );
  }
  const { kind, newModifyVerifier, openPassword } = doc;
  const made = await templateOf(document, extension);
  const template =
    newModifyVerifier === undefined
      ? made
      : wholeOf(withModifyVerifier(made, kind, newModifyVerifier ?? undefined));
  await writeAtomically(
    path,
    openPassword ? await encryptPackageWithPassword(template, openPassword) : template,
  );
  return true;
}
