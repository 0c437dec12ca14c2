// The two editions of the standard: a document of the strict one has other addresses for namespaces and relationships.
import { OfficePackage } from './office-package.ts';

const strict = 'http://purl.oclc.org/ooxml';
const usual = 'http://schemas.openxmlformats.org';
const vocabularies = 'drawingml|officeDocument|presentationml|spreadsheetml|wordprocessingml';
const usualAddress = new RegExp(`${usual}/(${vocabularies})/2006/`, 'g');
const strictAddress = new RegExp(`${strict}/(${vocabularies})/`, 'g');

export const inStrictEdition = (text: string): string => text.replace(usualAddress, `${strict}/$1/`);

const inUsualEdition = (text: string): string =>
  withUsualShapes(text).replace(strictAddress, `${usual}/$1/2006/`);

const wordShape = 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape';

/** Shapes on Word pages have a vocabulary of their own; in the strict edition they are part of the drawing's. */
const withUsualShapes = (text: string): string =>
  text
    .replace(/(<\/?)wp:(?=(?:wsp|cNvSpPr|cNvCnPr|spPr|style|txbx|linkedTxbx|bodyPr)[\s/>])/g, '$1wps:')
    .replace(/<wps:wsp(?=[\s/>])/g, `$& xmlns:wps="${wordShape}"`)
    .replace(/(<\/?)wne:(?=txbxContent[\s/>])/g, '$1w:');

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
