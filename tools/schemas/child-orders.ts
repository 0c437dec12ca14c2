// Makes the table of the order in which the schemas of Office files want the children of each element:
// `node tools/schemas/child-orders.ts FOLDER`, the folder with the schemas (*.xsd), writes it anew.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { attr, attrIfAny, childElements, descendants, type XmlNode } from '#core/xml/node.ts';
import { parseXml } from '#core/xml/parse.ts';
import { root } from '#tools/install.mjs';

const table = 'engine/core/lossless/child-orders.data.json';
const documentSchemas = '{dml-*,pml,sml,wml,shared-math}.xsd';

/** Properties that may stand in any order by the schema. Programs write them in its order, and some rely on it. */
const listsInOrder = new Set(['EG_RPrBase', 'CT_TrPrBase']);

/** Names that share a place: those joined by a bar exclude each other, those joined by a comma mix and repeat. */
type Place = string;

/** Something with a name in a schema, whose other names mean what that schema's root says. */
interface Declared {
  readonly node: XmlNode;
  readonly schema: XmlNode;
}

const [folder] = process.argv.slice(2);
if (folder === undefined) throw new Error('Which folder holds the schemas?');
// Word's come first: where the same children fit into elements of several schemas, its order is the strictest.
const schemas = globSync(documentSchemas, { cwd: folder })
  .sort()
  .reverse()
  .map(file => parseXml(readFileSync(join(folder, file))));

const key = (kind: string, namespace: string, name: string) => `${kind} ${namespace} ${name}`;
const declared = new Map<string, Declared>();
for (const schema of schemas) {
  for (const node of childElements(schema))
    declared.set(key(node.name, attr(schema, 'targetNamespace'), attr(node, 'name')), { node, schema });
}

const localName = (name: string) => name.slice(name.indexOf(':') + 1);

/** What a name with a prefix stands for; nothing for the schema language's own types. */
function named(kind: string, name: string, schema: XmlNode): Declared | undefined {
  const prefix = name.includes(':') ? name.slice(0, name.indexOf(':')) : 'xmlns';
  return declared.get(key(kind, attr(schema, prefix), localName(name)));
}

function placesOfType({ node, schema }: Declared): readonly Place[] {
  const isInOrder = listsInOrder.has(attr(node, 'name'));
  return childElements(node).flatMap(each => {
    if (each.name === 'complexContent' || each.name === 'extension') {
      const base = attrIfAny(each, 'base');
      const above = base === undefined ? undefined : named('complexType', base, schema);
      return [...(above ? placesOfType(above) : []), ...placesOfType({ node: each, schema })];
    }
    return placesOf(each, schema, isInOrder);
  });
}

function placesOf(node: XmlNode, schema: XmlNode, isInOrder = false): readonly Place[] {
  const name = attrIfAny(node, 'ref') ?? attr(node, 'name');
  if (node.name === 'element') return [localName(name)];
  const inner = () => childElements(node).map(each => placesOf(each, schema));
  if (node.name === 'sequence' || node.name === 'all')
    return isRepeated(node) ? mixed(inner().flat()) : inner().flat();
  if (node.name === 'choice') {
    if (isInOrder) return inner().flat();
    if (isRepeated(node)) return mixed(inner().flat());
    const isOneOfThem = inner().every(places => places.length <= 1 && !places[0]?.includes(','));
    return isOneOfThem ? [inner().flat().join('|')] : inner().flat();
  }
  const group = node.name === 'group' ? named('group', name, schema) : undefined;
  if (group === undefined) return [];
  const inOrder = listsInOrder.has(localName(name));
  const places = childElements(group.node).flatMap(each => placesOf(each, group.schema, inOrder));
  return isRepeated(node) && !inOrder ? mixed(places) : places;
}

const isRepeated = (node: XmlNode) => !['', '0', '1'].includes(attr(node, 'maxOccurs'));

const mixed = (places: readonly Place[]): readonly Place[] =>
  places.length === 0 ? [] : [[...new Set(places.flatMap(namesIn))].join(',')];

function namesIn(place: Place): readonly string[] {
  return place.split(/[|,]/);
}

/** Both orders as one; nothing where they contradict each other. */
function merged(one: readonly Place[], other: readonly Place[]): readonly Place[] | undefined {
  const result = [...one];
  let after = 0;
  for (const place of other) {
    const at = result.findIndex(each => namesIn(each).some(name => namesIn(place).includes(name)));
    if (at < 0) result.splice(after++, 0, place);
    else if (at < after || result[at] !== place) return undefined;
    else after = at + 1;
  }
  return result;
}

/** Of one schema, elements of a name: their orders, as few as don't contradict each other. */
function ordersIn(schema: XmlNode): ReadonlyMap<string, readonly (readonly Place[])[]> {
  const orders = new Map<string, (readonly Place[])[]>();
  for (const node of descendants(schema, 'element')) {
    const type = attrIfAny(node, 'type');
    const own = childElements(node).find(each => each.name === 'complexType');
    const found = type === undefined ? own && { node: own, schema } : named('complexType', type, schema);
    const places = found ? [...new Set(placesOfType(found))] : [];
    if (places.length === 0 || (places.length === 1 && namesIn(places[0]!).length === 1)) continue;
    const known = orders.get(attr(node, 'name')) ?? [];
    const at = known.findIndex(each => merged(each, places) !== undefined);
    if (at < 0) known.push(places);
    else known[at] = merged(known[at]!, places)!;
    orders.set(attr(node, 'name'), known);
  }
  return orders;
}

/** Whether an order says nothing that the other one doesn't say. */
const isWithin = (one: readonly Place[], other: readonly Place[]) =>
  merged(other, one)?.length === other.length;

const all = new Map<string, (readonly Place[])[]>();
for (const [name, orders] of schemas.flatMap(schema => [...ordersIn(schema)])) {
  const known = all.get(name) ?? [];
  const fresh = orders.filter(one => !known.some(other => isWithin(one, other)));
  all.set(name, [...known.filter(one => !fresh.some(other => isWithin(one, other))), ...fresh]);
}
const entries = [...all].sort(([one], [other]) => (one < other ? -1 : 1));
const lines = entries.map(
  ([name, orders]) => `  ${JSON.stringify(name)}: ${JSON.stringify(orders.map(places => places.join(' ')))}`,
);
writeFileSync(join(root, table), `{\n${lines.join(',\n')}\n}\n`);
console.log(`${table}: ${entries.length} elements`);
