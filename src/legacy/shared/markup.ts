// Small pieces of markup that all new documents have.
import { escapeText, escapeXml } from '#core/xml/entities.ts';

/** Attributes with a value, each with a blank in front; true is written as 1, and what is undefined or false not at all. */
export const attributes = (values: Readonly<Record<string, string | number | boolean | undefined>>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== false)
    .map(([name, value]) => ` ${name}="${value === true ? 1 : value}"`)
    .join('');

/** What XML can't hold is left out of names and texts. */
export const allowed = (text: string): string =>
  text.toWellFormed().replace(/[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/g, '');

/** Text for an element's content. */
export const contentText = (text: string): string => escapeText(allowed(text));

/** Text for an attribute's value. */
export const attributeText = (value: string | number): string => escapeXml(allowed(String(value)));

/** What the older markup of shapes says of pictures, once for each drawing. */
export const pictureType =
  '<v:shapetype id="_x0000_t75" coordsize="21600,21600" o:spt="75" o:preferrelative="t" path="m0,0l0,21600,21600,21600,21600,0xe" filled="f" stroked="f"><v:stroke joinstyle="miter"/><v:path o:extrusionok="f" gradientshapeok="t" o:connecttype="rect"/><o:lock v:ext="edit" aspectratio="t"/></v:shapetype>';
