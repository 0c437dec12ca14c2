// What a document says of its mail merge: its kind, and the list that it is written to.
import { toBase64 } from '#core/bytes/base64.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { type AddressColumns, addressPartNamed } from './address-parts.ts';

export interface MergeSettings {
  readonly kind: 'letters' | 'directory';
  /** The path of the list, as the link to it has it. */
  readonly source: string;
}

const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** Notes the merge in the document's settings; without one, the document is like any other. */
export const withMergeSettings =
  (settings: MergeSettings | undefined): WordCommand =>
  edit => {
    const { parts, document } = edit;
    const main = document.model.part;
    const known = document.package.related(main, 'settings');
    if (!settings && (known === undefined || !first(first(storedTree(document.package, known)), 'mailMerge')))
      return undefined;
    const root = writeMainPart(edit, 'settings');
    const part = parts.related(main, 'settings')!;
    const old = parts
      .relationships(part)
      .filter(({ type }) => /\/(?:mailMergeSource|mailMergeHeaderSource|recipientData)$/.test(type));
    parts.unlink(part, new Set(old.map(({ id }) => id)));
    removeChildren(root, 'mailMerge');
    if (!settings) return undefined;
    const prefix = prefixOfRoot(root);
    const says = (name: string, val: string) => create(`${prefix}:${name}`, { [`${prefix}:val`]: val });
    const target = `file:///${encodeURI(settings.source.replaceAll('\\', '/').replace(/^\//, ''))}`;
    const id = parts.relateOutside(part, 'mailMergeSource', target);
    const kind = settings.kind === 'letters' ? 'formLetters' : 'catalog';
    const type = /\.(?:csv|tsv|txt)$/i.test(settings.source) ? 'textFile' : 'native';
    const merge = create(`${prefix}:mailMerge`, {}, [
      says('mainDocumentType', kind),
      says('dataType', type),
      create(`${prefix}:dataSource`, { 'xmlns:r': relations, 'r:id': id }),
    ]);
    setChild(root, merge);
    return undefined;
  };

/** What a document holds of a merge beyond its kind, as this or another program left it. */
export interface StoredMerge extends MergeSettings {
  /** The sheet or table of the source. */
  readonly table?: string;
  /** What was filtered and sorted of it. */
  readonly query?: string;
  /** The columns that were chosen for parts of an address. */
  readonly columns: AddressColumns;
  /** The record that showed last, counted from 1. */
  readonly shown?: number;
  /** The tags of recipients who get no letter. */
  readonly leftOut: ReadonlySet<string>;
}

/** What the stored document says; nothing for one that isn't merged. */
export function mergeSettings({ package: pkg, part }: WordDocumentModel): StoredMerge | undefined {
  const settings = pkg.related(part, 'settings');
  const merge =
    settings && pkg.has(settings) ? first(first(storedTree(pkg, settings)), 'mailMerge') : undefined;
  if (!merge) return undefined;
  const says = (name: string, node: LosslessNode | undefined = merge) => attribute(first(node, name), 'val');
  const id = attribute(first(merge, 'dataSource'), 'id');
  const source = pkg.relationships(settings!).find(link => link.id === id)?.target ?? '';
  const more = first(merge, 'odso');
  const [table, query, shown] = [says('table', more), says('query'), Number(says('activeRecord'))];
  const people = pkg.related(settings!, 'recipientData');
  const recipients = people && pkg.has(people) ? elements(first(storedTree(pkg, people))!) : [];
  return {
    kind: says('mainDocumentType') === 'catalog' ? 'directory' : 'letters',
    source,
    ...(table && { table }),
    ...(query && { query }),
    ...(shown > 0 && { shown }),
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

/** By which a recipient is known in the document: other people on the list may come and go. */
export function recipientTag(row: readonly string[]): string {
  let hash = 0x811c9dc5;
  for (const sign of row.join('\0')) hash = Math.imul(hash ^ sign.codePointAt(0)!, 0x01000193) >>> 0;
  return toBase64(Uint8Array.from([24, 16, 8, 0], shift => hash >>> shift));
}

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
