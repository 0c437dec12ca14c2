// What a document says of its mail merge: its kind, and the list that it is written to.
import { linkedFileAddress } from '#core/linked-files/linked-file.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { ADDRESS_COLUMNS, type AddressColumns, type AddressPart, addressPartNamed } from './address-parts.ts';
import { envelopeSizes, labelSheets } from './label-sheets.ts';

export interface MergeSettings {
  readonly kind: 'letters' | 'directory';
  /** The path of the list, as the link to it has it. */
  readonly source: string;
  /** The part of the source, as programs name it: a sheet has a `$` at its end, a range or table hasn't. */
  readonly table?: string;
}

const storedKinds = { letters: 'formLetters', directory: 'catalog' } as const;

const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/**
 * Notes the merge in the document's settings; without one, the document is like any other. A list in the folder of
 * `documentPath` is found there also after the folder was moved or copied.
 */
export const withMergeSettings =
  (settings: MergeSettings | undefined, documentPath: string | null = null): WordCommand =>
  edit => {
    const { parts, document } = edit;
    const main = document.model.part;
    const known = document.package.related(main, 'settings');
    if (!settings && (known === undefined || !first(first(storedTree(document.package, known)), 'mailMerge')))
      return undefined;
    const root = writeMainPart(edit, 'settings');
    const part = parts.related(main, 'settings')!;
    const kept = settings ? otherKind(first(root, 'mailMerge'), settings.kind) : undefined;
    const old = parts
      .relationships(part)
      .filter(({ type }) => /\/(?:mailMergeSource|mailMergeHeaderSource|recipientData)$/.test(type));
    parts.unlink(part, new Set(old.map(({ id }) => id)));
    removeChildren(root, 'mailMerge');
    if (!settings) return undefined;
    const prefix = prefixOfRoot(root);
    const says = (name: string, val: string) => create(`${prefix}:${name}`, { [`${prefix}:val`]: val });
    const target = linkedFileAddress(settings.source, documentPath);
    const id = parts.relateOutside(part, 'mailMergeSource', target);
    const type = /\.(?:csv|tsv|txt)$/i.test(settings.source) ? 'textFile' : 'native';
    const merge = create(`${prefix}:mailMerge`, {}, [
      kept?.type ?? says('mainDocumentType', typeFor(settings.kind, document.model)),
      says('dataType', type),
      create(`${prefix}:dataSource`, { 'xmlns:r': relations, 'r:id': id }),
      ...(kept?.sending ?? []),
      ...(settings.table ? [create(`${prefix}:odso`, {}, [says('table', settings.table)])] : []),
    ]);
    setChild(root, merge);
    return undefined;
  };

/** Other programs treat letters, labels and envelopes each in their own way. */
function typeFor(kind: MergeSettings['kind'], { sections = [] }: WordDocumentModel): string {
  const [only, ...others] = sections;
  if (kind !== 'letters' || !only || others.length > 0) return storedKinds[kind];
  const { width, height } = only.page;
  const isSize = (one: { readonly width: number; readonly height: number }) =>
    Math.abs(one.width / 20 - width) < 1 && Math.abs(one.height / 20 - height) < 1;
  if (envelopeSizes.some(isSize)) return 'envelopes';
  const { top, left } = only.page;
  const isLabels = labelSheets.some(
    ({ page, top: own, side }) =>
      isSize(page) && Math.abs(own / 20 - top) < 0.5 && Math.abs(side / 20 - left) < 0.5,
  );
  return isLabels ? 'mailingLabels' : storedKinds[kind];
}

/** Has an empty merged document say that it becomes a sheet of labels or an envelope. */
export const noteSheet =
  (type: 'mailingLabels' | 'envelopes'): WordCommand =>
  edit => {
    const { model, paragraphCount } = edit.document;
    const isEmpty = paragraphCount === 1 && edit.document.paragraph(0)!.text === '';
    if (!isEmpty || mergeKind(model) !== 'letters') return undefined;
    const merge = first(writeMainPart(edit, 'settings'), 'mailMerge')!;
    const prefix = prefixOfRoot(merge);
    setChild(merge, create(`${prefix}:mainDocumentType`, { [`${prefix}:val`]: type }));
    return undefined;
  };

/** Notes the record that shows, counted from 0, or that fields show their names again. */
export const withPreview =
  (record: number | undefined): WordCommand =>
  edit => {
    const stored = mergeSettings(edit.document.model);
    if (!stored || (record === undefined && !stored.isPreviewed)) return undefined;
    const merge = first(writeMainPart(edit, 'settings'), 'mailMerge')!;
    const prefix = prefixOfRoot(merge);
    removeChildren(merge, 'viewMergedData');
    if (record === undefined) return undefined;
    setChild(merge, create(`${prefix}:viewMergedData`));
    setChild(merge, create(`${prefix}:activeRecord`, { [`${prefix}:val`]: record + 1 }));
    return undefined;
  };

/** Labels, envelopes and e-mails are letters here, and stay what they are with another list. */
function otherKind(merge: LosslessNode | undefined, kind: MergeSettings['kind']) {
  const type = first(merge, 'mainDocumentType');
  if (!merge || !type || kind !== 'letters' || /^(?:formLetters|catalog)$/.test(attribute(type, 'val') ?? ''))
    return undefined;
  const sending = /^(?:destination|addressFieldName|mailSubject|mailAsAttachment)$/;
  return { type, sending: elements(merge).filter(each => sending.test(localName(each))) };
}

/** What a document holds of a merge beyond its kind, as this or another program left it. */
export interface StoredMerge extends MergeSettings {
  /** What was filtered and sorted of it. */
  readonly query?: string;
  /** The columns that were chosen for parts of an address. */
  readonly columns: AddressColumns;
  /** The record that showed last, counted from 1. */
  readonly shown?: number;
  /** The fields show that record, instead of their names. */
  readonly isPreviewed?: true;
  /** The tags of recipients who get no letter. */
  readonly leftOut: ReadonlySet<string>;
}

function storedMerge({ package: pkg, part }: WordDocumentModel): LosslessNode | undefined {
  const settings = pkg.related(part, 'settings');
  return settings && pkg.has(settings) ? first(first(storedTree(pkg, settings)), 'mailMerge') : undefined;
}

/** Whether the stored document names a list. */
export const namesRecipients = (model: WordDocumentModel): boolean =>
  first(storedMerge(model), 'dataSource') !== undefined;

const kindIn = (merge: LosslessNode): MergeSettings['kind'] =>
  attribute(first(merge, 'mainDocumentType'), 'val') === 'catalog' ? 'directory' : 'letters';

/** What its letters are; nothing for a document that isn't merged. */
export function mergeKind(model: WordDocumentModel): MergeSettings['kind'] | undefined {
  const merge = storedMerge(model);
  return merge && kindIn(merge);
}

/** What the stored document says; nothing for one that isn't merged. */
export function mergeSettings(model: WordDocumentModel): StoredMerge | undefined {
  const { package: pkg, part } = model;
  const settings = pkg.related(part, 'settings');
  const merge = storedMerge(model);
  if (!merge) return undefined;
  const says = (name: string, node: LosslessNode | undefined = merge) => attribute(first(node, name), 'val');
  const id = attribute(first(merge, 'dataSource'), 'id');
  const source = pkg.relationships(settings!).find(link => link.id === id)?.target ?? '';
  const more = first(merge, 'odso');
  const preview = first(merge, 'viewMergedData');
  const isPreviewed = preview !== undefined && !/^(?:0|false|off)$/i.test(attribute(preview, 'val') ?? '');
  const [table, query, shown] = [says('table', more), says('query'), Number(says('activeRecord'))];
  const people = pkg.related(settings!, 'recipientData');
  const recipients = people && pkg.has(people) ? elements(first(storedTree(pkg, people))!) : [];
  return {
    kind: kindIn(merge),
    source,
    ...(table && { table }),
    ...(query && { query }),
    ...(shown > 0 && { shown }),
    ...(isPreviewed && { isPreviewed }),
    columns: more ? mappedColumns(more) : {},
    leftOut: new Set(
      recipients
        .filter(each => /^(?:0|false|off)$/.test(says('active', each) ?? ''))
        .map(each => says('uniqueTag', each) ?? ''),
    ),
  };
}

function mappedColumns(more: LosslessNode): AddressColumns {
  const pairs = elements(more, 'fieldMapData').flatMap(each => {
    const [name, column] = ['mappedName', 'name'].map(key => attribute(first(each, key), 'val'));
    const part = name && column ? addressPartNamed(name) : undefined;
    return part ? [[part, column!] as const] : [];
  });
  return Object.fromEntries(pairs);
}

/** Has the letters of a merged document be of another kind; another document stays as it is. */
export const withMergeKind =
  (kind: MergeSettings['kind']): WordCommand =>
  edit => {
    if ((mergeKind(edit.document.model) ?? kind) === kind) return undefined;
    const merge = first(writeMainPart(edit, 'settings'), 'mailMerge')!;
    const prefix = prefixOfRoot(merge);
    setChild(merge, create(`${prefix}:mainDocumentType`, { [`${prefix}:val`]: storedKinds[kind] }));
    return undefined;
  };

/**
 * Notes which columns hold the parts of an address, by their places in the list; those that aren't named are found by
 * their names.
 */
export const withAddressColumns =
  (columns: AddressColumns, fields: readonly string[]): WordCommand =>
  edit => {
    if (!storedMerge(edit.document.model)) return undefined;
    const merge = first(writeMainPart(edit, 'settings'), 'mailMerge')!;
    const prefix = prefixOfRoot(merge);
    const says = (name: string, val: string | number) =>
      create(`${prefix}:${name}`, { [`${prefix}:val`]: val });
    const more = first(merge, 'odso') ?? create(`${prefix}:odso`);
    removeChildren(more, 'fieldMapData');
    const mapped = (Object.keys(ADDRESS_COLUMNS) as AddressPart[]).flatMap(part => {
      const column = columns[part];
      const at = column === undefined ? -1 : fields.indexOf(column);
      if (at < 0) return [];
      return create(`${prefix}:fieldMapData`, {}, [
        says('type', 'dbColumn'),
        says('name', fields[at]!),
        says('mappedName', ADDRESS_COLUMNS[part][0]),
        says('column', at),
      ]);
    });
    const people = opened(more).children.findIndex(
      each => typeof each !== 'string' && localName(each) === 'recipientData',
    );
    more.children.splice(people < 0 ? more.children.length : people, 0, ...mapped);
    setChild(merge, more);
    return undefined;
  };

/**
 * Notes who gets no letter, and the query by which the others are sorted, in the place of what the document said of that;
 * only where it names a list.
 */
export const withPeople =
  (leftOut: readonly string[], query?: string): WordCommand =>
  edit => {
    const { parts, document } = edit;
    if (!mergeSettings(document.model)) return undefined;
    const merge = first(writeMainPart(edit, 'settings'), 'mailMerge')!;
    const settings = parts.related(document.model.part, 'settings')!;
    const old = parts.related(settings, 'recipientData');
    if (old) parts.remove(old);
    const prefix = prefixOfRoot(merge);
    removeChildren(merge, 'query');
    if (query) setChild(merge, create(`${prefix}:query`, { [`${prefix}:val`]: query }));
    const more = first(merge, 'odso') ?? create(`${prefix}:odso`);
    removeChildren(more, 'recipientData');
    if (leftOut.length > 0) {
      const part = parts.add(
        `${settings.replace(/[^/]*$/, '')}recipientData.xml`,
        recipientsXml(leftOut),
        recipientType,
      );
      const id = parts.relate(settings, 'recipientData', part);
      setChild(opened(more), create(`${prefix}:recipientData`, { 'xmlns:r': relations, 'r:id': id }));
    }
    setChild(merge, more);
    return undefined;
  };

const recipientType =
  'application/vnd.openxmlformats-officedocument.wordprocessingml.mailMergeRecipientData+xml';

const recipientsXml = (tags: readonly string[]) =>
  `<w:recipients xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main">${tags
    .map(
      tag =>
        `<w:recipientData><w:active w:val="0"/><w:column w:val="0"/><w:uniqueTag w:val="${escapeXml(tag)}"/></w:recipientData>`,
    )
    .join('')}</w:recipients>`;
