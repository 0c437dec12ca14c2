// A new Word document: one empty paragraph, and everything that its first words need.
import type { DocumentLocale } from './locale.ts';
import { escapeXml, type NewPart, newPackage, relationshipNamespace } from './package-parts.ts';
import { themePart } from './theme.ts';
import { wordStyles } from './word-styles.ts';

const word = 'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"';

/**
 * Collects the parts in one table and hands it to newPackage. The links of the document must name
 * the keys below, relative to `word/`: `styles.xml` stands for `word/styles.xml`. The body
 * mentions none of the rIds, as these parts are found by the type of their relationship.
 */
export function blankWordDocument(locale: DocumentLocale): Uint8Array {
  const { width, height } = locale.paper;
  // The section properties have to be the last element of the body, after the paragraph. Measures
  // are twentieths of a point, so the margins of 1440 are one inch, and the paper's width and
  // height must come in the same unit.
  const page = `<w:sectPr><w:pgSz w:w="${width}" w:h="${height}"/><w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440" w:header="720" w:footer="720" w:gutter="0"/><w:cols w:space="720"/><w:docGrid w:linePitch="360"/></w:sectPr>`;
  return newPackage('word/document.xml', {
    'word/document.xml': {
      type: 'wordprocessingml.document.main',
      xml: `<w:document ${word} xmlns:r="${relationshipNamespace}"><w:body><w:p/>${page}</w:body></w:document>`,
      links: {
        rId1: ['styles', 'styles.xml'],
        rId2: ['settings', 'settings.xml'],
        rId3: ['numbering', 'numbering.xml'],
        rId4: ['fontTable', 'fontTable.xml'],
        rId5: ['theme', 'theme/theme1.xml'],
      },
    },
    'word/styles.xml': {
      type: 'wordprocessingml.styles',
      xml: `<w:styles ${word}>${wordStyles(locale.language)}</w:styles>`,
    },
    'word/settings.xml': settings(locale),
    'word/numbering.xml': { type: 'wordprocessingml.numbering', xml: numbering() },
    'word/fontTable.xml': {
      type: 'wordprocessingml.fontTable',
      xml: `<w:fonts ${word}>${['Calibri', 'Calibri Light', 'Symbol', 'Courier New', 'Wingdings']
        .map(name => `<w:font w:name="${name}"/>`)
        .join('')}</w:fonts>`,
    },
    'word/theme/theme1.xml': themePart,
  });
}

/**
 * The separators come from the locale and may be characters that XML reserves, so they are
 * escaped. The elements follow the order that the format prescribes.
 */
function settings({ decimalSymbol, listSeparator, language }: DocumentLocale): NewPart {
  const compatibility = (name: string, value: number) =>
    `<w:compatSetting w:name="${name}" w:uri="http://schemas.microsoft.com/office/word" w:val="${value}"/>`;
  return {
    type: 'wordprocessingml.settings',
    xml: `<w:settings ${word}><w:zoom w:percent="100"/><w:defaultTabStop w:val="720"/><w:characterSpacingControl w:val="doNotCompress"/><w:compat>${compatibility('compatibilityMode', 15)}${compatibility('overrideTableStyleFontSizeAndJustification', 1)}${compatibility('enableOpenTypeFeatures', 1)}${compatibility('doNotFlipMirrorIndents', 1)}${compatibility('differentiateMultirowTableHeaders', 1)}</w:compat><w:themeFontLang w:val="${language}"/><w:clrSchemeMapping w:bg1="light1" w:t1="dark1" w:bg2="light2" w:t2="dark2" w:accent1="accent1" w:accent2="accent2" w:accent3="accent3" w:accent4="accent4" w:accent5="accent5" w:accent6="accent6" w:hyperlink="hyperlink" w:followedHyperlink="followedHyperlink"/><w:decimalSymbol w:val="${escapeXml(decimalSymbol)}"/><w:listSeparator w:val="${escapeXml(listSeparator)}"/></w:settings>`,
  };
}

/** The lists behind the styles List Bullet and List Number, three levels each: a list for each style. */
function numbering(): string {
  // Two of the signs are private-use characters that show as bullets only in their own font, which
  // is why `bulletLists` writes the font next to the sign.
  const bullets = [
    ['\uf0b7', 'Symbol'],
    ['o', 'Courier New'],
    ['\uf0a7', 'Wingdings'],
  ] as const;
  const formats = ['decimal', 'lowerLetter', 'lowerRoman'];
  // `{style}` marks where the link to the paragraph style belongs, between the number format and
  // the level text. Index 0 gives `ListBullet`, index 1 `ListBullet2`; these must match the style
  // ids in `word-styles.ts`. Each list has just the one level 0, whatever its indent.
  const list = (id: number, style: string, level: number, content: string) =>
    `<w:abstractNum w:abstractNumId="${id}"><w:multiLevelType w:val="singleLevel"/><w:lvl w:ilvl="0"><w:start w:val="1"/>${content.replace('{style}', `<w:pStyle w:val="${style}${level ? level + 1 : ''}"/>`)}</w:lvl></w:abstractNum>`;
  // For index 1 the text starts at 720, and the hanging 360 puts the sign at 360.
  const place = (level: number) =>
    `<w:lvlJc w:val="left"/><w:pPr><w:tabs><w:tab w:val="num" w:pos="${(level + 1) * 360}"/></w:tabs><w:ind w:left="${(level + 1) * 360}" w:hanging="360"/></w:pPr>`;
  const bulletLists = bullets.map(([sign, font], level) =>
    list(
      level,
      'ListBullet',
      level,
      `<w:numFmt w:val="bullet"/>{style}<w:lvlText w:val="${sign}"/>${place(level)}<w:rPr><w:rFonts w:ascii="${font}" w:hAnsi="${font}" w:hint="default"/></w:rPr>`,
    ),
  );
  // The bullets hold the ids 0 to 2, so these start at 3. `%1` is the number of the list's single
  // level.
  const numberLists = formats.map((format, level) =>
    list(
      level + 3,
      'ListNumber',
      level,
      `<w:numFmt w:val="${format}"/>{style}<w:lvlText w:val="%1."/>${place(level)}`,
    ),
  );
  // Paragraphs refer to these ids, counted from 1 because 0 means no list. The style List Number
  // uses 4, which leads to abstract list 3, the decimal one.
  const numbers = [1, 2, 3, 4, 5, 6].map(
    id => `<w:num w:numId="${id}"><w:abstractNumId w:val="${id - 1}"/></w:num>`,
  );
  // The format wants the abstract lists before the numbers that point to them.
  return `<w:numbering ${word}>${[...bulletLists, ...numberLists, ...numbers].join('')}</w:numbering>`;
}
