// The package of a new document made from a template. It is the person's own from the start: nothing in it tells who
// made the template, when, or with which password it was kept from changes.
import { coreField, emptyCore, setCoreField } from '#core/document-properties/core-fields.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { tagPrefix } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { asFormat } from '#main/documents/saving/package-format.ts';
import type { OfficeKind } from '#types/office-kind.ts';

export interface NewFromTemplate {
  readonly kind: OfficeKind;
  /** Of the new document: one that ends in "m" keeps the template's macros. */
  readonly extension: string;
  /** Whose document it is. */
  readonly by: string;
  readonly at: Date;
  /** As an address; a Word document remembers where it came from. */
  readonly template: string;
}

export async function newFromTemplate(template: Uint8Array, made: NewFromTemplate): Promise<Uint8Array> {
  const pkg = new OfficePackage(await asFormat(template, made.extension), undefined, { keepBytes: true });
  const parts = new StagedParts(pkg);
  ownProperties(parts, made);
  withoutTraces(parts, made.kind);
  if (made.kind === 'docx') attachTemplate(parts, made.template);
  return changedPackage(pkg, parts).toBytesView();
}

const coreProperties =
  'http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties';

/** What a template tells of its own life. Its title and subject are meant for what is made from it. */
function ownProperties(parts: StagedParts, { by, at }: NewFromTemplate): void {
  const core =
    parts.related('', 'core-properties') ??
    parts.add('docProps/core.xml', emptyCore, 'application/vnd.openxmlformats-package.core-properties+xml');
  parts.relate('', coreProperties, core);
  const root = first(parts.write(core));
  if (root) {
    const now = `${at.toISOString().slice(0, 19)}Z`;
    const printed = coreField(root, 'lastPrinted');
    if (printed) remove(root, printed);
    const own = { creator: by, lastModifiedBy: by, revision: '1', created: now, modified: now } as const;
    for (const [name, text] of Object.entries(own)) setCoreField(root, name as keyof typeof own, text);
  }
  const extended = parts.related('', 'extended-properties');
  const life = extended && first(parts.write(extended));
  if (life) removeChildren(life, 'Manager', 'Company', 'TotalTime', 'Template');
}

/** Ids of the one document that the template was, where it lay, and who may write into it. */
const traces: Readonly<Record<OfficeKind, readonly string[]>> = {
  docx: ['docId', 'writeProtection'],
  xlsx: ['fileSharing', 'revisionPtr'],
  pptx: ['modifyVerifier'],
};

function withoutTraces(parts: StagedParts, kind: OfficeKind): void {
  const main = parts.related('', 'officeDocument');
  const part = main && (kind === 'docx' ? parts.related(main, 'settings') : main);
  if (!part) return;
  const root = first(parts.write(part));
  if (!root) return;
  removeChildren(root, ...traces[kind]);
  // A workbook's folder stands among alternatives for newer programs.
  for (const choice of elements(root, 'AlternateContent'))
    if (elements(choice).some(each => first(each, 'absPath'))) remove(root, choice);
}

/** Word finds the template's building blocks and styles again by it. */
function attachTemplate(parts: StagedParts, template: string): void {
  const main = parts.related('', 'officeDocument');
  const settings = main && parts.related(main, 'settings');
  const root = settings && first(parts.write(settings));
  if (!root) return;
  const earlier = parts.relationships(settings).filter(({ type }) => type.endsWith('/attachedTemplate'));
  parts.unlink(settings, new Set(earlier.map(({ id }) => id)));
  const id = parts.relateOutside(settings, 'attachedTemplate', template);
  const prefix = tagPrefix(root);
  setChild(root, create(`${prefix}attachedTemplate`, { 'xmlns:r': relations, 'r:id': id }));
}

const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
