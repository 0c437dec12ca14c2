// A new document made from a template: the same package, typed as a document, without the template's file.
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { asFormat, keepsMacros } from '#main/documents/saving/package-format.ts';
import { extensionOf } from '#shared/file-kind.ts';

/** The read template becomes an untitled document that bears its name. */
export function documentFromTemplate(template: DocumentRecord): DocumentRecord {
  const {
    filePath,
    fileBytes: _bytes,
    fileId: _id,
    stamp: _stamp,
    writtenStamp: _written,
    ...rest
  } = template;
  const extension = keepsMacros(extensionOf(filePath ?? ''))
    ? template.kind.replace(/x$/, 'm')
    : template.kind;
  return {
    ...rest,
    name: template.name.replace(/\.[^.]*$/, `.${extension}`),
    filePath: null,
    bytes: asFormat(template.bytes, extension),
    dirty: true,
    beganUnsaved: true,
  };
}
