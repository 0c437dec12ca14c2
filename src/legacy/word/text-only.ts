// A new document of the text alone, for a file whose formatting is too damaged to be read.
import { OfficePackage } from '#core/package/office-package.ts';
import { escapeText } from '#core/xml/entities.ts';
import { allowed } from '#legacy/shared/markup.ts';
import { OpenFields } from './write/open-fields.ts';

const FIELD_BEGIN = '\x13';
const FIELD_SEPARATOR = '\x14';
const FIELD_END = '\x15';
const CELL_END = '\x07';

/** The paragraphs of a Word file's text, with the results of its fields and without their codes. */
export function wordParagraphs(text: string): readonly string[] {
  const paragraphs: string[] = [];
  const fields = new OpenFields();
  let paragraph = '';
  let last = '';
  for (const letter of text) {
    if (letter === FIELD_BEGIN) fields.begin({ isBare: false, isDrawing: false });
    else if (letter === FIELD_SEPARATOR) fields.separate();
    else if (letter === FIELD_END) fields.end();
    else if (!fields.areCode) {
      // A row ends with a mark of its own behind that of its last cell.
      const isRowEnd = letter === CELL_END && last === CELL_END;
      if (/[\r\f\x07]/.test(letter)) {
        if (!isRowEnd) paragraphs.push(paragraph);
        paragraph = '';
      } else if (letter === '\v') paragraph += '\n';
      else if (letter === '\t' || letter >= ' ') paragraph += letter;
      last = letter;
    }
  }
  return paragraph ? [...paragraphs, paragraph] : paragraphs;
}

const main = 'word/document.xml';

/** The new document `blank` with these paragraphs as its text; its page stays as it is. */
export function docxFromText(paragraphs: readonly string[], blank: Uint8Array): Uint8Array {
  const shown = paragraphs.length > 1 && paragraphs.at(-1) === '' ? paragraphs.slice(0, -1) : paragraphs;
  return withBody(blank, shown.map(paragraphXml).join(''));
}

/** The new document `blank` with other blocks as its text. */
function withBody(blank: Uint8Array, blocks: string): Uint8Array {
  const pkg = new OfficePackage(blank);
  const xml = pkg.has(main) ? new TextDecoder().decode(pkg.bytes(main)) : '';
  const [start, end] = [xml.indexOf('<w:body>'), xml.lastIndexOf('</w:body>')];
  if (start < 0 || end < 0) throw new Error('The blank document has no body.');
  const body = xml.slice(start + '<w:body>'.length, end);
  const section = /<w:sectPr(?:(?!<w:sectPr).)*<\/w:sectPr>\s*$/s.exec(body)?.[0] ?? '';
  const text = `${xml.slice(0, start)}<w:body>${blocks}${section}${xml.slice(end)}`;
  const versions = { ...pkg.partVersions(), [main]: new TextEncoder().encode(text) };
  return OfficePackage.fromParts(versions, { template: pkg }).toBytesView();
}

function paragraphXml(text: string): string {
  const runs = text
    .split(/([\t\n])/)
    .filter(Boolean)
    .map(piece =>
      piece === '\t'
        ? '<w:r><w:tab/></w:r>'
        : piece === '\n'
          ? '<w:r><w:br/></w:r>'
          : `<w:r><w:t xml:space="preserve">${escapeText(allowed(piece))}</w:t></w:r>`,
    );
  return runs.length > 0 ? `<w:p>${runs.join('')}</w:p>` : '<w:p/>';
}
