// The fields of the core properties part: their namespaces and order, and how one is written.
import { create, opened } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { bindingsAt, elementNamespace } from '#core/lossless/namespaces.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

const namespaces = {
  cp: 'http://schemas.openxmlformats.org/package/2006/metadata/core-properties',
  dc: 'http://purl.org/dc/elements/1.1/',
  dcterms: 'http://purl.org/dc/terms/',
  dcmitype: 'http://purl.org/dc/dcmitype/',
  xsi: 'http://www.w3.org/2001/XMLSchema-instance',
};

type Prefix = keyof typeof namespaces;

/** The fields in the order in which Office writes them, each with its namespace's usual prefix. */
const fields = {
  title: 'dc',
  subject: 'dc',
  creator: 'dc',
  keywords: 'cp',
  description: 'dc',
  lastModifiedBy: 'cp',
  revision: 'cp',
  lastPrinted: 'cp',
  created: 'dcterms',
  modified: 'dcterms',
  category: 'cp',
  contentStatus: 'cp',
  language: 'dc',
  identifier: 'dc',
  version: 'cp',
} as const satisfies Record<string, Prefix>;

export type CoreField = keyof typeof fields;

const order = Object.keys(fields);

/** The core properties of a document that has none yet. */
export const emptyCore = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n<cp:coreProperties ${Object.entries(
  namespaces,
)
  .map(([prefix, namespace]) => `xmlns:${prefix}="${namespace}"`)
  .join(' ')}></cp:coreProperties>`;

/** The element that holds a field; one that some program wrote without any namespace counts when there is no other. */
export function coreField(root: LosslessNode, name: CoreField): LosslessNode | undefined {
  const outer = bindingsAt(root);
  const namespaceOf = (element: LosslessNode) => elementNamespace(element.name, bindingsAt(element, outer));
  const named = elements(root, name);
  return (
    named.find(element => namespaceOf(element) === namespaces[fields[name]]) ??
    named.find(element => !element.name.includes(':') && !namespaceOf(element))
  );
}

/** Sets one field; a new one takes its place in the usual order. */
export function setCoreField(root: LosslessNode, name: CoreField, text: string): void {
  const old = coreField(root, name);
  if (old !== undefined) {
    opened(old).children = [escapeText(text)];
    return;
  }
  const rank = order.indexOf(name);
  const at = root.children.findIndex(
    each => typeof each !== 'string' && order.indexOf(localName(each)) > rank,
  );
  const field = newField(root, name, text);
  opened(root).children.splice(at < 0 ? root.children.length : at, 0, field);
}

function newField(root: LosslessNode, name: CoreField, text: string): LosslessNode {
  const bound = Object.entries(bindingsAt(root));
  const declared: Record<string, string> = {};
  /** The prefix that the root binds to a namespace; else the usual one, which the field then declares itself. */
  const prefixOf = (usual: Prefix) => {
    const found = bound.find(([own, namespace]) => own !== '' && namespace === namespaces[usual]);
    if (found === undefined) declared[`xmlns:${usual}`] = namespaces[usual];
    return found?.[0] ?? usual;
  };
  const own = prefixOf(fields[name]);
  const type = fields[name] === 'dcterms' ? { [`${prefixOf('xsi')}:type`]: `${own}:W3CDTF` } : {};
  return create(`${own}:${name}`, { ...declared, ...type }, [escapeText(text)]);
}
