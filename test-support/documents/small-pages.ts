// Small documents on small pages, to test where their lines end up.
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';

/** A page whose text area is 100 points wide and holds ten lines of 10 points; a letter is 5 points wide. */
export const size = '<w:pgSz w:w="2400" w:h="2400"/>';
export const margins = (top: number, bottom = 200, more = '') =>
  `<w:pgMar w:top="${top}" w:right="200" w:bottom="${bottom}" w:left="200" w:header="0" w:footer="0" ${more}/>`;
export const section = (inner = '', type = 'nextPage') =>
  `<w:sectPr><w:type w:val="${type}"/>${size}${margins(200)}${inner}</w:sectPr>`;

export const run = (text: string, more = '') => `<w:r>${more}<w:t xml:space="preserve">${text}</w:t></w:r>`;
export const paragraph = (text: string, properties = '') =>
  `<w:p><w:pPr>${properties}</w:pPr>${run(text)}</w:p>`;
/** A paragraph of as many lines as words; each word fills its line. */
export const lines = (name: string, count: number, properties = '') =>
  paragraph(
    Array.from({ length: count }, (_, index) => `${name}${index + 1}`.padEnd(15, '_')).join(' '),
    properties,
  );

export const tableOf = (rows: readonly (readonly string[])[]) =>
  `<w:tbl><w:tblPr><w:tblLayout w:type="fixed"/></w:tblPr><w:tblGrid>${rows[0]!.map(() => '<w:gridCol w:w="2000"/>').join('')}</w:tblGrid>${rows
    .map(cells => `<w:tr>${cells.map(cell => `<w:tc>${cell}</w:tc>`).join('')}</w:tr>`)
    .join('')}</w:tbl>`;

interface Floating {
  /** What both offsets count from; the text's column and the paragraph when absent. */
  readonly from?: 'page';
  readonly x?: number;
  readonly y?: number;
  /** Markup inside the shape, such as its text. */
  readonly content?: string;
}

const drawings = 'http://schemas.openxmlformats.org/drawingml/2006';
const shapes = 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape';
const emu = (points: number) => points * 12700;

/** A run that anchors a rectangle; text keeps clear of it as `wrap` says, without any distance. */
export function floating(
  width: number,
  height: number,
  wrap: string,
  { from, x = 0, y = 0, content = '' }: Floating = {},
): string {
  const across = `<wp:positionH relativeFrom="${from ?? 'column'}"><wp:posOffset>${emu(x)}</wp:posOffset></wp:positionH>`;
  const down = `<wp:positionV relativeFrom="${from ?? 'paragraph'}"><wp:posOffset>${emu(y)}</wp:posOffset></wp:positionV>`;
  const shape = `<wps:wsp xmlns:wps="${shapes}"><wps:spPr><a:prstGeom prst="rect"/><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></wps:spPr>${content}<wps:bodyPr lIns="0" tIns="0" rIns="0" bIns="0"/></wps:wsp>`;
  const graphic = `<a:graphic xmlns:a="${drawings}/main"><a:graphicData uri="${shapes}">${shape}</a:graphicData></a:graphic>`;
  return `<w:r><w:drawing><wp:anchor xmlns:wp="${drawings}/wordprocessingDrawing" relativeHeight="1">${across}${down}<wp:extent cx="${emu(width)}" cy="${emu(height)}"/><wp:${wrap}/><wp:docPr id="1" name="a"/>${graphic}</wp:anchor></w:drawing></w:r>`;
}

/** The root of a part with its content. */
export const part = (root: string, content: string) => `<w:${root} ${wordNamespaces}>${content}</w:${root}>`;

const styles = part(
  'styles',
  '<w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val="20"/></w:rPr></w:rPrDefault></w:docDefaults>',
);

/** `parts` are the contents of further ones by their names, such as `footnotes` or `header1`, which are also their ids. */
export function pagesOf(
  body: string,
  last = section(),
  parts: Readonly<Record<string, string>> = {},
): WordPages {
  const all = { styles, ...parts };
  const named = Object.entries(all).map(([name, text]) => ({ name, kind: name.replace(/\d+$/, ''), text }));
  const file = wordFile(body + last, {
    '[Content_Types].xml': contentTypes({
      'word/document.xml': 'wordprocessingml.document.main',
      ...Object.fromEntries(named.map(({ name, kind }) => [`word/${name}.xml`, `wordprocessingml.${kind}`])),
    }),
    'word/_rels/document.xml.rels': relationships(
      Object.fromEntries(named.map(({ name, kind }) => [name, [kind, `${name}.xml`]])),
    ),
    ...Object.fromEntries(named.map(({ name, text }) => [`word/${name}.xml`, text])),
  });
  const pages = new WordPages(parseDocx(file), simpleMeasurer);
  pages.layOut(() => pages.count > 20);
  return pages;
}

/** The first letters of each line, page by page; those of notes, headers and footers behind their kind. */
export const shown = (pages: WordPages): string[] =>
  Array.from({ length: pages.count }, (_, page) =>
    pageLines(pages.page(page))
      .map(({ placed, story }) => {
        const text = placed.line.runs.map(piece => piece.text).join('');
        return `${story ? `${story.kind}:` : ''}${/^[^_\n\u2060\ufffc]*/.exec(text)![0]!.trim()}`;
      })
      .join(' '),
  );
