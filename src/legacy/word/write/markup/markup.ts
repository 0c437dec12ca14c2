// Small pieces of a document's markup.
import { attributeText } from '#legacy/shared/markup.ts';
import type { Border, Shading } from '#legacy/word/read/properties/looks.ts';

const names = {
  w: 'http://schemas.openxmlformats.org/wordprocessingml/2006/main',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
  wp: 'http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing',
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
  pic: 'http://schemas.openxmlformats.org/drawingml/2006/picture',
  wpg: 'http://schemas.microsoft.com/office/word/2010/wordprocessingGroup',
  wps: 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape',
  v: 'urn:schemas-microsoft-com:vml',
  o: 'urn:schemas-microsoft-com:office:office',
  mc: 'http://schemas.openxmlformats.org/markup-compatibility/2006',
};

/** What the root of a part declares. */
export const namespaces = Object.entries(names)
  .map(([prefix, name]) => `xmlns:${prefix}="${name}"`)
  .join(' ');

/** An element with one value; nothing without a value. */
export const valued = (name: string, value: string | number | undefined): string =>
  value === undefined ? '' : `<w:${name} w:val="${attributeText(value)}"/>`;

/** An element that turns something on or off; nothing when neither is stated. */
export const switched = (name: string, value: boolean | undefined): string =>
  value === undefined ? '' : value ? `<w:${name}/>` : `<w:${name} w:val="0"/>`;

/** Attributes that have a value. */
export const attributes = (values: Readonly<Record<string, string | number | boolean | undefined>>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined)
    .map(
      ([name, value]) =>
        ` w:${name}="${typeof value === 'boolean' ? Number(value) : attributeText(value ?? '')}"`,
    )
    .join('');

/** An element of attributes alone; nothing when none has a value. */
export function listed(
  name: string,
  values: Readonly<Record<string, string | number | boolean | undefined>>,
): string {
  const written = attributes(values);
  return written && `<w:${name}${written}/>`;
}

/** An element around content; nothing without content. */
export const around = (name: string, content: string): string =>
  content && `<w:${name}>${content}</w:${name}>`;

export function borderXml(name: string, border: Border | undefined): string {
  if (!border) return '';
  const { val, sz, space, color, shadow } = border;
  if (val === 'nil') return `<w:${name} w:val="nil"/>`;
  return `<w:${name}${attributes({ val, sz, space, color, ...(shadow && { shadow }) })}/>`;
}

export const shadingXml = (shading: Shading | undefined): string =>
  shading ? `<w:shd${attributes({ ...shading })}/>` : '';
