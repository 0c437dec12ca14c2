// What a tagged PDF says of itself in XML, for programs that read documents aloud: they look here whether it is made
// for them.
import { escapeXml } from '#core/xml/entities.ts';
import type { PdfDocumentInfo } from './document-info.ts';

const namespaces = {
  x: 'adobe:ns:meta/',
  rdf: 'http://www.w3.org/1999/02/22-rdf-syntax-ns#',
  dc: 'http://purl.org/dc/elements/1.1/',
  pdf: 'http://ns.adobe.com/pdf/1.3/',
  pdfuaid: 'http://www.aiim.org/pdfua/ns/id/',
} as const;

const declared = (prefix: keyof typeof namespaces) => `xmlns:${prefix}="${namespaces[prefix]}"`;
const description = (prefix: keyof typeof namespaces, content: string) =>
  `<rdf:Description rdf:about="" ${declared(prefix)}>${content}</rdf:Description>`;

/** One value in a list of its kind. */
const listed = (name: string, list: 'Alt' | 'Seq' | 'Bag', value: string | undefined, isText = false) =>
  value
    ? `<dc:${name}><rdf:${list}><rdf:li${isText ? ' xml:lang="x-default"' : ''}>${escapeXml(value)}</rdf:li></rdf:${list}></dc:${name}>`
    : '';

/** The packet as it stands in the file; it promises PDF/UA-1. */
export function xmpMetadata({ title, author, subject, keywords, lang }: PdfDocumentInfo): string {
  const about =
    listed('title', 'Alt', title, true) +
    listed('creator', 'Seq', author) +
    listed('description', 'Alt', subject, true) +
    listed('language', 'Bag', lang);
  const descriptions = [
    description('dc', about),
    keywords ? description('pdf', `<pdf:Keywords>${escapeXml(keywords)}</pdf:Keywords>`) : '',
    description('pdfuaid', '<pdfuaid:part>1</pdfuaid:part>'),
  ];
  const packet = `<x:xmpmeta ${declared('x')}><rdf:RDF ${declared('rdf')}>${descriptions.join('')}</rdf:RDF></x:xmpmeta>`;
  return `<?xpacket begin="\ufeff" id="W5M0MpCehiHzreSzNTczkc9d"?>\n${packet}\n<?xpacket end="w"?>`;
}
