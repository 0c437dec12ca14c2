// Elements of new slides as text.
import { escapeXml } from '#core/xml/entities.ts';
import { sanitizeXmlText } from '#pptx/stored/markup/text.ts';

type Attributes = Readonly<Record<string, string | number | undefined>>;

/** An element with its attributes in the order given, those without a value left out; `children` are markup. */
export function elementXml(
  name: string,
  attributes: Attributes = {},
  ...children: readonly string[]
): string {
  let open = `<${name}`;
  for (const [key, value] of Object.entries(attributes)) {
    if (value === undefined) continue;
    if (typeof value === 'number' && !Number.isFinite(value))
      throw new Error(`A value isn’t a number (${name} ${key}).`);
    open += ` ${key}="${escapeXml(sanitizeXmlText(String(value)))}"`;
  }
  const content = children.join('');
  return content === '' ? `${open}/>` : `${open}>${content}</${name}>`;
}

/** What a flag is in an attribute; nothing when it isn't set. */
export const flag = (value: boolean | undefined): 0 | 1 | undefined =>
  value === undefined ? undefined : value ? 1 : 0;

/** The value that a name stands for. Fails with all the names, so that whoever wrote another one finds the right one. */
export function named<Value>(
  table: Readonly<Record<string, Value>>,
  name: string | undefined,
  what: string,
): Value | undefined {
  if (name === undefined) return undefined;
  if (Object.hasOwn(table, name)) return table[name];
  throw new Error(`There is no ${what} “${name}”, only ${Object.keys(table).join(', ')}.`);
}

/** A table in which each name stands for itself. */
export const names = <Name extends string>(...all: readonly Name[]) =>
  Object.fromEntries(all.map(each => [each, each])) as Readonly<Record<Name, Name>>;
