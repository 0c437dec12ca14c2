// Properties that people give a document themselves, each with a name, a kind and a value.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { type LosslessNode, localName, serialize, tagPrefix } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { ownText } from './core-properties.ts';

export interface CustomProperty {
  readonly name: string;
  /** The stored type, such as "lpwstr" for text; empty when the document tells none. */
  readonly kind: string;
  readonly value: string;
}

export interface CustomEdit {
  readonly set?: readonly CustomProperty[];
  readonly delete?: readonly string[];
}

const variants = 'http://schemas.openxmlformats.org/officeDocument/2006/docPropsVTypes';
const emptyCustom = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n<Properties xmlns="http://schemas.openxmlformats.org/officeDocument/2006/custom-properties" xmlns:vt="${variants}"></Properties>`;

/** The mark by which Office knows a custom property. */
const formatId = '{D5CDD505-2E9C-101B-9397-08002B2CF9AE}';

/** In document order. Fails when the part is no XML. */
export function parseCustomProperties(xml: string): CustomProperty[] {
  return elements(first(parseLossless(xml)) ?? create('none'), 'property').map(property => {
    const value = first(property);
    return {
      name: attribute(property, 'name') ?? '',
      kind: value === undefined ? '' : localName(value),
      value: ownText(value),
    };
  });
}

/** What a value of each kind looks like. */
const kinds: Readonly<Record<string, (value: string) => boolean>> = {
  lpwstr: () => true,
  i4: value => /^-?\d{1,10}$/.test(value) && Math.abs(Number(value) + 0.5) < 2 ** 31,
  r8: value => value.trim() !== '' && Number.isFinite(Number(value)),
  bool: value => /^(?:true|false|0|1)$/.test(value),
  filetime: isFiletime,
};

/** Whether a text is a moment that exists, in UTC, such as "2024-02-29T23:59:59.5Z". */
export function isFiletime(text: string): boolean {
  const found = /^(\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d)(?:\.\d+)?Z$/.exec(text);
  const time = found ? new Date(`${found[1]}Z`) : undefined;
  return time !== undefined && !Number.isNaN(time.getTime()) && time.toISOString().startsWith(found![1]!);
}

/** Fails with the first thing that is wrong with an edit. */
function check({ set = [] }: CustomEdit): void {
  for (const { name, kind, value } of set) {
    if (name.trim() === '' || name.length > 255)
      throw new Error('A custom property needs a name of at most 255 characters');
    if (!Object.hasOwn(kinds, kind) || !kinds[kind]!(value))
      throw new Error(`Invalid ${kind} value for custom property ${name}`);
  }
}

/** The part after an edit; properties that it doesn't name stay as they are written. Names are told apart as Office
 * does, whatever their case. Fails for a name or value that can't be stored. */
export function editCustomProperties(xml: string | undefined, edit: CustomEdit): string {
  check(edit);
  const tree = parseLossless(xml ?? emptyCustom);
  const root = first(tree);
  if (root === undefined) throw new Error('The custom properties part has no root element');
  const find = (name: string) =>
    elements(root, 'property').find(each => attribute(each, 'name')?.toLowerCase() === name.toLowerCase());
  for (const name of edit.delete ?? []) {
    const found = find(name);
    if (found) remove(root, found);
  }
  for (const property of edit.set ?? []) {
    const found = find(property.name);
    if (found) opened(found).children = [variantOf(root, property)];
    else opened(root).children.push(newProperty(root, property));
  }
  return serialize(tree);
}

function newProperty(root: LosslessNode, property: CustomProperty): LosslessNode {
  const ids = elements(root, 'property').map(each => Number(attribute(each, 'pid')) || 0);
  const prefix = tagPrefix(root);
  // The first id that isn't taken by what every document has.
  const pid = Math.max(1, ...ids) + 1;
  return create(`${prefix}property`, { fmtid: formatId, pid, name: property.name }, [
    variantOf(root, property),
  ]);
}

function variantOf(root: LosslessNode, { kind, value }: CustomProperty): LosslessNode {
  const bound = Object.entries(bindingsAt(root)).find(([prefix, each]) => prefix !== '' && each === variants);
  const declared: Record<string, string> = bound ? {} : { 'xmlns:vt': variants };
  return create(`${bound?.[0] ?? 'vt'}:${kind}`, declared, [escapeText(value)]);
}
