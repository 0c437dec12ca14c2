// The large documents that benchmarks ask for and no sample has. All content is made by rules, so that two
// runs measure the same bytes.
import {
  contentTypes,
  relationships,
  sheetFile,
  sheetNamespaces,
  slideFile,
  wordFile,
  wordNamespaces,
} from '#test-support/office-file.ts';

/** Numbers from 0 to 1 that look random and are the same in each run. */
export function seededRandom(seed: number): () => number {
  let state = seed >>> 0 || 1;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

const words =
  'harbor light over quiet water the old clerk counted every crate twice and wrote small numbers into a green book while rain kept falling on the roof of the long market hall where nobody had sold anything since early spring'.split(
    ' ',
  );

function sentence(random: () => number, length: number): string {
  const picked = Array.from({ length }, () => words[Math.floor(random() * words.length)]!).join(' ');
  return `${picked[0]!.toUpperCase()}${picked.slice(1)}.`;
}

/** Plain text of `pages` pages in Word's usual size, about 500 words a page, with a heading on each tenth page. */
export function longWordFile(pages = 200): Uint8Array {
  const random = seededRandom(7);
  const paragraphs: string[] = [];
  for (let page = 0; page < pages; page++) {
    if (page % 10 === 0) {
      paragraphs.push(
        `<w:p><w:pPr><w:outlineLvl w:val="0"/></w:pPr><w:r><w:rPr><w:b/><w:sz w:val="32"/></w:rPr><w:t>Chapter ${page / 10 + 1}</w:t></w:r></w:p>`,
      );
    }
    for (let index = 0; index < 6; index++) {
      const text = Array.from({ length: 5 }, () => sentence(random, 16)).join(' ');
      paragraphs.push(`<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`);
    }
  }
  return wordFile(paragraphs.join(''));
}

/** A report: the same with a header, a footnote on every other page and a table of twelve rows on each fifth. */
export function longReportFile(pages = 200): Uint8Array {
  const random = seededRandom(7);
  const text = (words = 16) => `<w:r><w:t>${sentence(random, words)}</w:t></w:r>`;
  const paragraph = (...runs: string[]) => `<w:p>${runs.join('')}</w:p>`;
  const notes: string[] = [];
  const note = () => {
    notes.push(
      `<w:footnote w:id="${notes.length + 1}">${paragraph('<w:r><w:footnoteRef/></w:r>', text())}</w:footnote>`,
    );
    return `<w:r><w:footnoteReference w:id="${notes.length}"/></w:r>`;
  };
  const row = `<w:tr>${`<w:tc><w:p>${text(2)}</w:p></w:tc>`.repeat(4)}</w:tr>`;
  const table = `<w:tbl><w:tblPr/><w:tblGrid>${'<w:gridCol w:w="2340"/>'.repeat(4)}</w:tblGrid>${row.repeat(12)}</w:tbl>`;
  const body = Array.from({ length: pages }, (_, page) =>
    [
      ...Array.from({ length: 4 }, () => paragraph(text(), text(), text(), text(), text())),
      paragraph(text(), ...(page % 2 === 0 ? [note()] : []), text()),
      ...(page % 5 === 0 ? [table] : []),
    ].join(''),
  ).join('');
  const story = (name: string, content: string) => `<w:${name} ${wordNamespaces}>${content}</w:${name}>`;
  return wordFile(`${body}<w:sectPr><w:headerReference w:type="default" r:id="rId2"/></w:sectPr>`, {
    'word/_rels/document.xml.rels': relationships({
      rId1: ['footnotes', 'footnotes.xml'],
      rId2: ['header', 'header1.xml'],
    }),
    'word/footnotes.xml': story('footnotes', notes.join('')),
    'word/header1.xml': story('hdr', paragraph(text(4))),
  });
}

/** A text box with so many paragraphs, of which a few show. */
export function longBoxFile(paragraphs = 1000): Uint8Array {
  const content = shortParagraphs(paragraphs);
  const shape = `<v:shape id="box" style="position:absolute;margin-left:0;margin-top:0;width:400pt;height:300pt"><v:textbox><w:txbxContent>${content}</w:txbxContent></v:textbox></v:shape>`;
  return wordFile(`<w:p><w:r><w:pict>${shape}</w:pict></w:r></w:p>`);
}

/** Rows with a text in each of two cells, and below it a table of nine cells in the first where they are `nested`. */
export function nestedTablesFile(nested: boolean): Uint8Array {
  const random = seededRandom(5);
  const table = (rows: number, row: string) =>
    `<w:tbl><w:tblPr/><w:tblGrid>${'<w:gridCol w:w="3000"/>'.repeat(3)}</w:tblGrid>${row.repeat(rows)}</w:tbl>`;
  const text = () => `<w:p><w:r><w:t>${sentence(random, 12)}</w:t></w:r></w:p>`;
  const rows = Array.from({ length: 60 }, () => {
    const inner = table(3, `<w:tr>${`<w:tc>${text()}</w:tc>`.repeat(3)}</w:tr>`);
    return `<w:tr><w:tc>${text()}${nested ? inner : ''}${text()}</w:tc><w:tc>${text()}</w:tc></w:tr>`;
  });
  return wordFile(table(1, rows.join('')));
}

/** One cell with so many paragraphs. */
export function longCellFile(paragraphs = 10_000): Uint8Array {
  const content = shortParagraphs(paragraphs);
  return wordFile(
    `<w:tbl><w:tblPr><w:tblW w:w="9000" w:type="dxa"/></w:tblPr><w:tblGrid><w:gridCol w:w="9000"/></w:tblGrid><w:tr><w:tc><w:tcPr><w:tcW w:w="9000" w:type="dxa"/></w:tcPr>${content}</w:tc></w:tr></w:tbl><w:p/>`,
  );
}

/** The same paragraphs without a table around them. */
export const longListFile = (paragraphs = 10_000): Uint8Array => wordFile(shortParagraphs(paragraphs));

/** The same paragraphs as the items of a numbered list. */
export function longNumberedFile(paragraphs = 10_000): Uint8Array {
  const item = '<w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>';
  const level =
    '<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/><w:pPr><w:ind w:left="720" w:hanging="360"/></w:pPr></w:lvl>';
  return wordFile(shortParagraphs(paragraphs, item), {
    '[Content_Types].xml': contentTypes({
      'word/document.xml': 'wordprocessingml.document.main',
      'word/numbering.xml': 'wordprocessingml.numbering',
    }),
    'word/_rels/document.xml.rels': relationships({ rId1: ['numbering', 'numbering.xml'] }),
    'word/numbering.xml': `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="0">${level}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`,
  });
}

function shortParagraphs(count: number, properties = ''): string {
  const random = seededRandom(7);
  const paragraph = () => `<w:p>${properties}<w:r><w:t>${sentence(random, 8)}</w:t></w:r></w:p>`;
  return Array.from({ length: count }, paragraph).join('');
}

/** Slides with a title, a list and a shape each. */
export function longSlideFile(slides = 200): Uint8Array {
  const random = seededRandom(11);
  const box = (id: number, x: number, y: number, width: number, height: number, look: string, text: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Shape ${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x}" y="${y}"/><a:ext cx="${width}" cy="${height}"/></a:xfrm>${look}</p:spPr><p:txBody><a:bodyPr/><a:lstStyle/>${text}</p:txBody></p:sp>`;
  const line = (text: string, size: number) =>
    `<a:p><a:r><a:rPr lang="en-US" sz="${size}"/><a:t>${text}</a:t></a:r></a:p>`;
  const plain = '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:noFill/>';
  const filled =
    '<a:prstGeom prst="roundRect"><a:avLst/></a:prstGeom><a:solidFill><a:schemeClr val="accent1"/></a:solidFill>';
  return slideFile(
    Array.from({ length: slides }, (_, slide) =>
      [
        box(2, 838200, 365125, 10515600, 1000000, plain, line(`Slide ${slide + 1}`, 4000)),
        box(
          3,
          838200,
          1600000,
          6500000,
          4351338,
          plain,
          Array.from({ length: 6 }, () => line(sentence(random, 9), 2000)).join(''),
        ),
        box(4, 7800000, 2000000, 3000000, 2000000, filled, line(sentence(random, 4), 1800)),
      ].join(''),
    ),
  );
}

/** One sheet of `rows` by `columns` numbers; each tenth column holds a formula over its row. */
export function largeSheetFile(rows = 100_000, columns = 10): Uint8Array {
  const random = seededRandom(13);
  const names = Array.from({ length: columns }, (_, column) => columnName(column));
  const lines: string[] = [];
  for (let row = 1; row <= rows; row++) {
    const cells = names.map((name, column) =>
      column === columns - 1 && columns > 1
        ? `<c r="${name}${row}"><f>A${row}+B${row}</f></c>`
        : `<c r="${name}${row}"><v>${Math.floor(random() * 1e6) / 100}</v></c>`,
    );
    lines.push(`<row r="${row}">${cells.join('')}</row>`);
  }
  return sheetFile({ Data: `<sheetData>${lines.join('')}</sheetData>` });
}

function columnName(column: number): string {
  const rest = Math.floor(column / 26);
  return (rest > 0 ? columnName(rest - 1) : '') + String.fromCharCode(65 + (column % 26));
}

/** A list of numbers in two columns, the first `rules` rows of which have a conditional format of their own each. */
export function ruledSheetFile(rules: number, rows = 50_000): Uint8Array {
  const random = seededRandom(19);
  const number = (name: string) => `<c r="${name}"><v>${Math.floor(random() * 1000)}</v></c>`;
  const lines = Array.from({ length: rows }, (_, at) => {
    return `<row r="${at + 1}">${number(`A${at + 1}`)}${number(`B${at + 1}`)}</row>`;
  });
  const formats = Array.from({ length: rules }, (_, at) => {
    const rule = `<cfRule type="expression" dxfId="0" priority="${at + 1}"><formula>$B${at + 1}&gt;500</formula></cfRule>`;
    return `<conditionalFormatting sqref="A${at + 1}:B${at + 1}">${rule}</conditionalFormatting>`;
  });
  const fill = '<fill><patternFill><bgColor rgb="FFFFC7CE"/></patternFill></fill>';
  const looks =
    '<fonts><font/></fonts><fills><fill/></fills><borders><border/></borders><cellXfs><xf/></cellXfs>';
  return sheetFile(
    { Data: `<sheetData>${lines.join('')}</sheetData>${formats.join('')}` },
    {
      'xl/styles.xml': `<styleSheet ${sheetNamespaces}>${looks}<dxfs><dxf>${fill}</dxf></dxfs></styleSheet>`,
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['styles', 'styles.xml'],
      }),
    },
  );
}
