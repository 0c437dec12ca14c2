// The two editions of the standard: a document of the strict one has other addresses for namespaces and relationships.
import { OfficePackage } from './office-package.ts';

const strict = 'http://purl.oclc.org/ooxml';
const usual = 'http://schemas.openxmlformats.org';
const vocabularies = 'drawingml|officeDocument|presentationml|spreadsheetml|wordprocessingml';
const usualAddress = new RegExp(`${usual}/(${vocabularies})/2006/`, 'g');
const strictAddress = new RegExp(`${strict}/(${vocabularies}|package|schemaLibrary)/`, 'g');

export const inStrictEdition = (text: string): string =>
  text
    .replace(usualAddress, `${strict}/$1/`)
    .replace(
      /(\/ooxml\/officeDocument\/(?:relationships\/)?)(extended|custom)-properties(?=["']|$)/g,
      '$1$2Properties',
    );

/** The same for a part's markup alone: texts that people wrote stay as they are. */
export const markupInStrictEdition = (markup: string): string => markup.replace(/<[^<>]*>/g, inStrictEdition);

/** A part's text with the usual addresses of vocabularies and relationships, some of which have other names, too. */
export const withUsualAddresses = (text: string): string =>
  text
    .replace(strictAddress, `${usual}/$1/2006/`)
    .replace(
      /(\/officeDocument\/2006\/(?:relationships\/)?)(extended|custom)Properties(?=["'])/g,
      '$1$2-properties',
    )
    .replace(
      /\/officeDocument(\/2006\/relationships\/metadata\/)(?=(?:core-properties|thumbnail)["'])/g,
      '/package$1',
    );

const inUsualEdition = (text: string): string => withUsualAddresses(withUsualShapes(text));

const word2010 = 'http://schemas.microsoft.com/office/word/2010';

/** Elements that hold shapes on Word pages, with the name of their usual vocabulary. */
const holders: Readonly<Record<string, string>> = {
  wsp: 'wps',
  wgp: 'wpg',
  grpSp: 'wpg',
  graphicFrame: 'wpg',
  wpc: 'wpc',
};
const addresses: Readonly<Record<string, string>> = {
  wps: `${word2010}/wordprocessingShape`,
  wpg: `${word2010}/wordprocessingGroup`,
  wpc: `${word2010}/wordprocessingCanvas`,
};
const held =
  /^(?:cNvPr|cNvSpPr|cNvCnPr|cNvGrpSpPr|cNvFrPr|spPr|grpSpPr|style|txbx|linkedTxbx|bodyPr|xfrm|bg|whole|extLst)$/;

/** Shapes, groups and canvases on Word pages have vocabularies of their own; in the strict edition they are the drawing's. */
function withUsualShapes(text: string): string {
  const around: string[] = [];
  return text
    .replace(/<(\/?)wp:(\w+)(?=[\s/>])/g, (tag, end: string, name: string) => {
      const own = holders[name];
      if (own && end) around.pop();
      else if (own) around.push(own);
      const vocabulary = own ?? (held.test(name) ? around.at(-1) : undefined);
      if (!vocabulary) return tag;
      const declared = own && !end ? ` xmlns:${own}="${addresses[own]}"` : '';
      return `<${end}${vocabulary}:${name}${declared}`;
    })
    .replace(/(<\/?)wne:(?=txbxContent[\s/>])/g, '$1w:');
}

/** `links` are the relationships of the package itself. */
export const isStrictEdition = (links: readonly { readonly type: string }[]): boolean =>
  links.find(({ type }) => type.endsWith('/officeDocument'))?.type.startsWith(strict) === true;

/** A package whose parts can go into another one: the same where both are of one edition. */
export function inEditionOf(own: OfficePackage, source: OfficePackage): OfficePackage {
  const isStrict = isStrictEdition(own.relationships(''));
  if (isStrict === isStrictEdition(source.relationships(''))) return source;
  const translated = isStrict ? inStrictEdition : inUsualEdition;
  const versions = source.partVersions();
  for (const name of source.partNames()) {
    if (!/\.(?:xml|rels)$/i.test(name)) continue;
    const text = new TextDecoder().decode(source.bytes(name));
    versions[name] = new TextEncoder().encode(translated(text));
  }
  return OfficePackage.fromParts(versions, { template: source });
}
