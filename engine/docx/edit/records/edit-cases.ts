// An edit of each kind on a small document, for the tests that run them all.
import type { WordEditRecord } from './edit-kinds.ts';

export type Op = WordEditRecord['op'];

export interface Case<Name extends Op> {
  readonly edit: Omit<Extract<WordEditRecord, { op: Name }>, 'op'>;
  /** Found in the parts of the saved file. */
  readonly gives: RegExp;
  /** What has to be done before it. */
  readonly after?: readonly WordEditRecord[];
  /** Changes are tracked. */
  readonly tracked?: true;
}

const p = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
export const body = `${p('One two')}${p('three')}${p('four')}`;

const numbered: WordEditRecord = { op: 'toggle_list', paragraph: 0, through: 2, list: 'number' };
/** Its cells are the paragraphs 1 to 4. */
const table: WordEditRecord = {
  op: 'insert_table',
  after: 0,
  cells: [
    ['a', 'b'],
    ['c', 'd'],
  ],
};
const rows = (count: number) =>
  new RegExp(`<w:tbl>(((?!<w:tr[ >]).)*<w:tr[ >]){${count}}((?!<w:tr[ >]).)*</w:tbl>`, 's');

/** A picture of one dot. */
const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mP8/x8AAwMCAO+ip1sAAAAASUVORK5CYII=';

const question: WordEditRecord = { op: 'add_comment', paragraph: 0, within: 'two', text: 'why' };

/** A kind that isn't here doesn't compile. */
export const editCases: { readonly [Name in Op]: Case<Name> | readonly Case<Name>[] } = {
  set_properties: {
    edit: { core: { title: 'Plan' }, custom: { set: [{ name: 'Client', kind: 'lpwstr', value: 'Ann' }] } },
    gives: />Plan<\/dc:title>.*>Ann</s,
  },
  link_styles: { edit: { on: true }, gives: /<w:linkStyles\/>/ },
  insert_markdown: [
    {
      after: [{ op: 'set_text', paragraph: 1, text: '' }],
      edit: { after: 1, markdown: 'more\n\n' },
      gives: />more<\/w:t><\/w:r><\/w:p><w:p>((?!<w:p>).)*<\/w:p><w:p>((?!<w:p>).)*>four</s,
    },
    {
      after: [
        { op: 'format_text', paragraph: 2, size: 9 },
        { op: 'format_paragraphs', paragraph: 2, align: 'both' },
        { op: 'format_text', paragraph: 1, bold: true, size: 20 },
      ],
      edit: { after: 1, markdown: '# Title\nmore\n| a |\n|---|' },
      gives:
        /"Heading1"\/><\/w:pPr><w:r><w:t>Title<.*"both"\/><\/w:pPr><w:r><w:rPr><w:sz w:val="18"\/>((?!<w:b\/>).)*>more<.*<w:tc>.*<w:b\/>.*<w:sz w:val="18"\/>.*>a</s,
    },
    {
      after: [{ op: 'create_style', paragraph: 0, of: 'paragraph', name: 'Mine' }],
      edit: { after: 0, markdown: 'more\n- item' },
      gives: /"Mine"\/>.*One two.*"Mine"\/>.*>more<.*"ListParagraph"\/>.*>item</s,
    },
    {
      after: [{ op: 'create_style', paragraph: 0, of: 'paragraph', name: 'Mine' }],
      edit: { after: 0, markdown: '| a |\n|---|' },
      gives: /<w:tc>.*"Mine"\/>.*>a</s,
    },
    {
      after: [table],
      edit: { before: 5, markdown: 'Source: survey' },
      gives: /<\/w:tbl><w:p>((?!<w:p>).)*>Source: survey<.*>three</s,
    },
    {
      edit: { after: -1, markdown: '# Title\n- a\n- b\n2) c' },
      gives: /<w:body><w:p><w:pPr><w:pStyle w:val="Heading1"\/><\/w:pPr>.*ListParagraph.*One two/s,
    },
    {
      edit: { after: 2, markdown: '**bold** and *it*, 5 * 3 * 2 ****\r\n\r\n\r\n\r\nlast' },
      gives:
        /four<.*<w:b\/>.*>bold<.*> and <.*<w:i\/>.*>it<.*>, 5 \* 3 \* 2 \*{4}<.*<w:p><\/w:p><w:p>.{0,20}last<\/w:t><\/w:r><\/w:p><\/w:body>/s,
    },
    {
      edit: { after: 0, markdown: '- a\n  - b\n    1. c\n- [d **e**](https://example.com/) f' },
      gives:
        /<w:ilvl w:val="0"\/>.*>a<.*<w:ilvl w:val="1"\/>.*>b<.*<w:ilvl w:val="2"\/>.*>c<.*<w:ilvl w:val="0"\/>.*<w:hyperlink [^>]*>.*>d <.*<w:b\/>.*>e<.*<\/w:hyperlink>.*> f</s,
    },
    {
      edit: { after: 0, markdown: 'g $x^2$[^1]\n\n$$y$$\n\n[^1]: [*h*](https://example.com/).' },
      gives:
        /<m:oMath[ >].*<m:sSup>.*<w:footnoteReference w:id="1"\/>.*<m:oMathPara.*>y<.*<w:footnote w:id="1">.*<w:hyperlink [^>]*>.*<w:i\/>.*>h</s,
    },
    {
      edit: { after: 0, markdown: 'Costs:\n| Item | Sum |\n|:--|--:|\n| a\\|b | **5** |\n| c |' },
      gives: /One two<.*>Costs:<.*<w:tbl>.*<w:b\/>.*>Item<.*>a\|b<.*>5<.*>c<.*<\/w:tbl><w:p>.*three/s,
    },
  ],
  replace_text: [
    { edit: { find: 'o', text: 'O' }, gives: />One twO<.*>fOur</s },
    { edit: { paragraph: 2, find: 'o', text: '0' }, gives: />One two<.*>f0ur</s },
  ],
  set_text: [
    { edit: { paragraph: 1, text: 'new\nmore' }, gives: />new<.*<\/w:p><w:p>.*>more<.*>four</s },
    {
      after: [{ op: 'format_text', paragraph: 0, within: 'two', bold: true }],
      edit: { paragraph: 0, text: 'One or two' },
      gives: /<w:r><w:t[^>]*>One or <\/w:t><\/w:r><w:r><w:rPr><w:b\/>((?!<w:r>).)*>two</s,
    },
    {
      after: [{ op: 'set_bookmark', paragraph: 0, name: 'Line' }],
      edit: { paragraph: 0, text: 'One two three' },
      gives: /"Line"\/>.*>One two three<.*<w:bookmarkEnd/s,
    },
  ],
  insert_symbol: [
    { edit: { paragraph: 1, text: '—' }, gives: />—three</ },
    {
      edit: { paragraph: 1, text: '⇒', font: 'Cambria Math' },
      gives: /<w:rFonts w:ascii="Cambria Math"[^>]*\/><\/w:rPr><w:t>⇒<\/w:t><\/w:r><w:r><w:t>three</,
    },
    {
      edit: { paragraph: 1, text: '\uF04A', font: 'Wingdings' },
      gives: /<w:sym w:font="Wingdings" w:char="F04A"\/><\/w:r><w:r><w:t>three</,
    },
  ],
  insert_equation: {
    edit: { paragraph: 0, within: 'two', text: 'a/b' },
    gives: />One <.*<m:oMath[^>]*><m:f>.*<\/m:f><\/m:oMath><w:r><w:t>two</s,
  },
  set_equation: {
    edit: { paragraph: 0, text: '\\sqrt{x}', syntax: 'latex' },
    gives: /<m:oMath[^>]*><m:rad>.*<\/m:rad><\/m:oMath>/s,
    after: [{ op: 'insert_equation', paragraph: 0, text: 'a' }],
  },
  set_equation_options: {
    edit: { align: 'left', sums: 'beside', smallFractions: true },
    gives:
      /<m:mathPr[^>]*>.*<m:smallFrac m:val="1"\/>.*<m:defJc m:val="left"\/>.*<m:naryLim m:val="subSup"\/><\/m:mathPr>/s,
  },
  place_equation: [
    {
      edit: { paragraph: 0, to: 'left' },
      gives: /<m:oMathPara.*<m:jc m:val="left"\/>.*<m:oMath/s,
      after: [{ op: 'insert_equation', paragraph: 0, text: 'a' }],
    },
    {
      edit: { paragraph: 0, to: 'inline' },
      gives: /<w:p><m:oMath /,
      after: [
        { op: 'set_text', paragraph: 0, text: '' },
        { op: 'insert_equation', paragraph: 0, text: 'a' },
      ],
    },
  ],
  delete_paragraphs: { edit: { paragraph: 1, through: 2 }, gives: /<w:body><w:p>((?!<w:p>).)*<\/w:body>/s },
  move_paragraphs: { edit: { paragraph: 1, to: 'up' }, gives: />three<.*>One two</s },
  change_case: { edit: { paragraph: 0, to: 'upper' }, gives: />ONE TWO</ },
  exchange_code: { edit: { paragraph: 0, within: 'O' }, gives: />004Fne two</ },
  format_text: [
    {
      edit: { paragraph: 0, within: 'two', bold: true, size: 14, color: '#1f4e79', language: 'de-DE' },
      gives: />One <.*<w:b\/><w:bCs\/><w:color w:val="1F4E79"\/><w:sz w:val="28"\/>.*"de-DE"\/>.*>two</s,
    },
    {
      edit: {
        paragraph: 0,
        outlineWidth: 2,
        outlineDash: 'dash',
        glowColor: 'accent2::#ED7D31',
        fading: ['#FF0000', '#0000FF'],
        ligatures: 'all',
        stylisticSet: 3,
      },
      gives:
        /<w14:glow [^>]*><w14:schemeClr w14:val="accent2"><w14:alpha.*<w14:textOutline w14:w="25400".*w14:val="dash".*<w14:textFill.*FF0000.*0000FF.*<w14:ligatures w14:val="all".*<w14:styleSet w14:id="3"/,
    },
  ],
  format_paragraphs: [
    {
      edit: {
        paragraph: 0,
        through: 1,
        align: 'center',
        after: 6,
        lines: 1.5,
        keepNext: true,
        rightToLeft: true,
      },
      gives:
        /(<w:keepNext\/><w:bidi\/><w:spacing w:after="120" w:line="360".*?<w:jc w:val="center"\/>.*?){2}/s,
    },
    {
      edit: { paragraph: 0, tabs: { stops: [{ position: 450, alignment: 'right', leader: 'dot' }] } },
      gives: /<w:tab w:val="right" w:leader="dot" w:pos="9000"\/>/,
    },
  ],
  clear_formatting: {
    after: [{ op: 'format_text', paragraph: 0, bold: true }],
    edit: { paragraph: 0, what: 'all' },
    gives: /<w:body><w:p>((?!<w:b\/>).)*<\/w:body>/s,
  },
  apply_style: { edit: { paragraph: 1, style: 'heading 2' }, gives: /"Heading2"\/>.*>three</s },
  create_style: {
    edit: { paragraph: 0, of: 'paragraph', name: 'Mine', textLook: { italic: true } },
    gives: /w:customStyle="1" w:styleId="Mine".*<w:i\/>/s,
  },
  change_style: {
    edit: { style: 'Heading 1', textLook: { color: '#FF0000' }, paragraphLook: { before: 30 } },
    gives: /w:styleId="Heading1".*w:before="600".*<w:color w:val="FF0000"\/>/s,
  },
  update_style: {
    after: [
      { op: 'apply_style', paragraph: 0, style: 'Heading1' },
      { op: 'format_text', paragraph: 0, italic: true },
    ],
    edit: { paragraph: 0, style: 'Heading1' },
    gives: /w:styleId="Heading1"((?!<\/w:style>).)*<w:i\/>/s,
  },
  delete_style: {
    after: [{ op: 'create_style', paragraph: 0, of: 'paragraph', name: 'Mine' }],
    edit: { style: 'Mine' },
    gives: /^((?!"Mine").)*$/s,
  },
  toggle_list: {
    edit: { paragraph: 1, through: 2, list: 'number' },
    gives: /(<w:numId w:val="1"\/>.*){2}<\/w:body>/s,
  },
  choose_list: {
    edit: { paragraph: 1, look: { levels: [{ format: 'bullet', text: '★' }] }, start: 1 },
    gives: /<w:lvlText w:val="★"\/>/,
  },
  create_list_style: {
    edit: {
      paragraph: 1,
      name: 'Own list',
      look: { levels: [{ format: 'upperRoman', text: '§ %1', left: 36, hanging: 18, behind: 'space' }] },
    },
    gives:
      /<w:numId w:val="1"\/>.*>three<.*w:type="numbering".*<w:styleLink w:val="Ownlist"\/><w:lvl .*"upperRoman"\/><w:suff w:val="space"\/>.*w:left="720" w:hanging="360"/s,
  },
  apply_list_style: {
    after: [
      {
        op: 'create_list_style',
        paragraph: 1,
        name: 'Mine',
        look: { levels: [{ format: 'decimal', text: '%1' }] },
      },
    ],
    edit: { paragraph: 2, style: 'Mine' },
    gives: /(<w:numId w:val="1"\/>.*){2}<\/w:body>/s,
  },
  continue_list: {
    after: [
      { op: 'toggle_list', paragraph: 0, list: 'number' },
      { op: 'toggle_list', paragraph: 2, list: 'number' },
    ],
    edit: { paragraph: 2 },
    gives: /(<w:numId w:val="1"\/>.*){2}<\/w:body>/s,
  },
  number_headings: {
    after: [{ op: 'apply_style', paragraph: 1, style: 'Heading1' }],
    edit: { paragraph: 1 },
    gives: /w:styleId="Heading1".*<w:numPr>.*<w:pStyle w:val="Heading1"\/>/s,
  },
  restart_list: {
    after: [numbered],
    edit: { paragraph: 2, start: 7 },
    gives: /<w:startOverride w:val="7"\/>/,
  },
  set_list_level: { after: [numbered], edit: { paragraph: 2, level: 2 }, gives: /<w:ilvl w:val="2"\/>/ },
  move_list_level: { after: [numbered], edit: { paragraph: 2, to: 'in' }, gives: /<w:ilvl w:val="1"\/>/ },
  indent: { edit: { paragraph: 0, to: 'in' }, gives: /<w:ind w:left="720"\/>/ },
  insert_table: [
    {
      edit: { after: 0, cells: [['a', 'b'], ['c']] },
      gives: /One two<.*<w:tbl>.*>a<.*>b<.*>c<.*<\/w:tbl><w:p><w:r><w:t>three</s,
    },
    {
      after: [numbered],
      edit: { after: 2, cells: [['a']] },
      gives: /<\/w:tbl><w:p\/>|<\/w:tbl><w:p><\/w:p>/,
    },
    {
      after: [table],
      edit: { before: 5, cells: [['x']] },
      gives: /<\/w:tbl>(<w:p\/>|<w:p><\/w:p>)<w:tbl>.*>x<.*<\/w:tbl><w:p>((?!<w:p>).)*>three</s,
    },
  ],
  insert_empty_table: {
    edit: { paragraph: 1, rows: 2, columns: 3 },
    gives: /(<w:gridCol[^>]*>){3}.*>three</s,
  },
  insert_rows: { after: [table], edit: { paragraph: 1, side: 'after', count: 2 }, gives: rows(4) },
  insert_columns: { after: [table], edit: { paragraph: 1, side: 'before' }, gives: /(<w:gridCol [^>]*>){3}/ },
  insert_table_cells: { after: [table], edit: { paragraph: 1 }, gives: /(<w:tc>((?!<w:tr[ >]).)*){3}/s },
  delete_table_part: [
    { after: [table], edit: { paragraph: 1, part: 'rows' }, gives: rows(1) },
    { after: [table], edit: { paragraph: 1, part: 'table' }, gives: /<w:body>((?!<w:tbl>).)*<\/w:body>/s },
  ],
  merge_table_cells: {
    after: [table],
    edit: { paragraph: 1, through: 2 },
    gives: /<w:gridSpan w:val="2"\/>/,
  },
  split_table_cells: {
    after: [table],
    edit: { paragraph: 1, rows: 1, columns: 2 },
    gives: /(<w:gridCol [^>]*>){3}/,
  },
  split_table: { after: [table], edit: { paragraph: 3 }, gives: /<\/w:tbl><w:p.*<w:tbl>/s },
  move_rows: { after: [table], edit: { paragraph: 3, to: 'up' }, gives: />c<.*>a</s },
  fit_table: {
    after: [table],
    edit: { paragraph: 1, to: 'contents' },
    gives: /(<w:tcW w:w="0" w:type="auto"\/>.*){4}/s,
  },
  set_column_width: { after: [table], edit: { paragraph: 1, points: 99 }, gives: /<w:gridCol w:w="1980"\/>/ },
  set_row_height: { after: [table], edit: { paragraph: 1, points: 30 }, gives: /<w:trHeight w:val="600"/ },
  distribute_columns: {
    after: [table, { op: 'set_column_width', paragraph: 1, points: 50 }],
    edit: { paragraph: 1 },
    gives: /(<w:gridCol w:w="(\d+)"\/>)\1/,
  },
  distribute_rows: {
    after: [table],
    edit: { paragraph: 1, points: 40 },
    gives: /(<w:trHeight w:val="800".*){2}/s,
  },
  repeat_header_rows: { after: [table], edit: { paragraph: 1 }, gives: /<w:tblHeader\/>/ },
  break_rows: { after: [table], edit: { paragraph: 1, may: false }, gives: /<w:cantSplit\/>/ },
  align_table: {
    after: [table],
    edit: { paragraph: 1, side: 'center' },
    gives: /<w:tblPr>.*<w:jc w:val="center"\/>/s,
  },
  align_cells: {
    after: [table],
    edit: { paragraph: 1, vertical: 'center', horizontal: 'right' },
    gives: /<w:vAlign w:val="center"\/>.*<w:jc w:val="right"\/>/s,
  },
  turn_cells: {
    after: [table],
    edit: { paragraph: 1, direction: 'btLr' },
    gives: /<w:textDirection w:val="btLr"\/>/,
  },
  shade_cells: {
    after: [table],
    edit: { paragraph: 1, fill: '#FFF2CC' },
    gives: /<w:shd [^>]*w:fill="FFF2CC"/,
  },
  border_cells: {
    after: [table],
    edit: { paragraph: 1, preset: 'bottom', line: { style: 'double', sz: 6, color: 'auto' } },
    gives: /<w:tcBorders><w:bottom w:val="double"/,
  },
  apply_table_style: {
    after: [table],
    edit: { paragraph: 1, style: 'Grid Table 4 Accent 1' },
    gives: /<w:tblStyle w:val="GridTable4-Accent1"\/>/,
  },
  change_table_style: {
    edit: {
      style: 'Grid Table 4 Accent 1',
      part: 'firstRow',
      bold: false,
      fill: 'accent6:99:#A8D08D',
      lines: 'bottom',
      line: { style: 'single', sz: 12, color: 'auto' },
    },
    gives:
      /w:type="firstRow"><w:rPr>(?:(?!<w:b\/>).)*<\/w:rPr><w:tcPr><w:tcBorders>.*<w:bottom w:val="single" w:sz="12"[^>]*>.*<w:shd [^>]*w:fill="A8D08D" w:themeFill="accent6" w:themeFillTint="99"\/>/,
  },
  set_table_options: { after: [table], edit: { paragraph: 1, lastRow: true }, gives: /w:lastRow="1"/ },
  sort_table: { after: [table], edit: { paragraph: 1, direction: 'down' }, gives: />c<.*>a</s },
  table_to_text: {
    after: [table],
    edit: { paragraph: 1, separator: 'comma' },
    gives: />a<.{20,40}>,<.{20,40}>b</,
  },
  text_to_table: [
    { edit: { paragraph: 0, through: 1 }, gives: /<w:tbl>.*One two.*<\/w:tr>.*three.*<\/w:tbl>.*four/s },
    {
      edit: { paragraph: 0, through: 2, columns: 2 },
      gives: /<w:tbl>.*One two((?!<\/w:tr>).)*three.*<\/w:tr>.*four.*<\/w:tbl>/s,
    },
  ],
  insert_break: [
    { edit: { paragraph: 1, type: 'page' }, gives: /<w:br w:type="page"\/>.*>three</s },
    { edit: { paragraph: 1, type: 'continuous' }, gives: /<w:sectPr>.*>three</s },
  ],
  set_up_pages: {
    edit: { paragraph: 0, orientation: 'landscape', margins: { top: 36 } },
    gives: /w:orient="landscape".*w:top="720"/s,
  },
  set_header: {
    edit: { side: 'footer', text: 'R&D\n{page} of {pages}' },
    gives: /<w:ftr.*>R&amp;D<.*<w:p>.* PAGE .*> of <.* NUMPAGES /s,
  },
  set_watermark: { edit: { text: 'DRAFT & co' }, gives: /string="DRAFT &amp; co"/ },
  set_theme: [
    {
      after: [{ op: 'apply_style', paragraph: 1, style: 'heading 2' }],
      edit: { colorSchemeName: 'Sea', colors: { accent1: '#1F6F8B' }, fonts: { heading: 'Georgia' } },
      gives:
        /<w:color w:val="175368" w:themeColor="accent1" w:themeShade="BF"\/>.*name="Sea".*1F6F8B.*Georgia/s,
    },
  ],
  set_cover_page: [
    {
      edit: { design: 'side' },
      gives:
        /<w:body><w:sdt>.*"Cover Pages".*<w:tbl>.*w:themeFill="accent1".*<w:br w:type="page"\/>.*<\/w:sdt><w:p>.*One two.*<w:titlePg\/>/s,
    },
    {
      after: [{ op: 'set_cover_page', design: 'band' }],
      edit: { design: null },
      gives: /<w:body><w:p><w:r><w:t>One two/,
    },
  ],
  set_page_color: [
    { edit: { color: '#FFF2CC' }, gives: /<w:background w:color="FFF2CC"\/>/ },
    {
      edit: { color: 'accent4:33:#fff2cc' },
      gives: /<w:background w:color="FFF2CC" w:themeColor="accent4" w:themeTint="33"\/>/,
    },
  ],
  set_hyphenation: { edit: { automatic: true }, gives: /<w:autoHyphenation\/>/ },
  differ_even_pages: { edit: { on: true }, gives: /<w:evenAndOddHeaders\/>/ },
  insert_header_block: [
    { edit: { paragraph: 1, block: 'number' }, gives: /One two.*<w:jc w:val="center"\/>.* PAGE .*four/s },
    {
      edit: { paragraph: 1, block: 'line' },
      gives: /One two.*<w:tabs><w:tab w:val="right" w:pos="\d+"\/><\/w:tabs>.* PAGE .*four/s,
    },
    {
      edit: { paragraph: 1, block: 'band' },
      gives: /w:fill="(D9E2F3|D9E1F2)" w:themeFill="accent1" w:themeFillTint="33"/,
    },
  ],
  insert_page_number: { edit: { paragraph: 1 }, gives: /PAGE.*>three</s },
  set_link: {
    edit: { paragraph: 0, within: 'two', address: 'https://example.org/?a=1&b=2' },
    gives: /Target="https:\/\/example.org\/\?a=1&amp;b=2"/,
  },
  remove_link: {
    after: [{ op: 'set_link', paragraph: 0, address: 'https://example.org/' }],
    edit: { paragraph: 0 },
    gives: /<w:body>((?!hyperlink).)*<\/w:body>/s,
  },
  insert_shape: {
    edit: { paragraph: 1, preset: 'ellipse', width: 90, height: 60 },
    gives: /One two<.*<wp:extent cx="1143000" cy="762000"\/>.*prst="ellipse".*three</s,
  },
  format_object: {
    after: [{ op: 'insert_shape', paragraph: 1, preset: 'rect', width: 90, height: 60 }],
    edit: { object: 'Shape 1', change: { outline: { color: 'theme:accent2', dashStyle: 'dash' } } },
    gives: /<a:schemeClr val="accent2"\/><\/a:solidFill><a:prstDash val="dash"\/>/,
  },
  insert_picture: {
    edit: { paragraph: 1, data: pixel, height: 30, altText: 'Our logo' },
    gives: /<wp:extent cx="381000" cy="381000"\/>.*descr="Our logo".*three/s,
  },
  insert_chart: [
    {
      edit: {
        paragraph: 1,
        form: 'column',
        title: 'Rain',
        data: [
          [null, 'North'],
          ['May', 5],
        ],
      },
      gives: /<c:chart [^>]*r:id="rId\d+"\/>.*three/s,
    },
    {
      edit: { paragraph: 1, form: 'waterfall' },
      gives: /<cx:chart .*<mc:Fallback><w:t>This chart can’t be shown/s,
    },
  ],
  insert_smartart: {
    edit: { paragraph: 1, layout: 'chart', items: [{ level: 0, text: 'Ann' }] },
    gives: /<dgm:relIds [^>]*r:dm="rId\d+".*<a:t>Ann</s,
  },
  edit_smartart: {
    after: [{ op: 'insert_smartart', paragraph: 1, layout: 'list' }],
    edit: { diagram: 'Diagram 1', change: { do: 'items', items: [{ level: 0, text: 'Bob' }] } },
    gives: /<dsp:sp .*<a:t>Bob</s,
  },
  edit_chart: [
    {
      after: [{ op: 'insert_chart', paragraph: 1, form: 'column' }],
      edit: { chart: 'Chart 1', change: { form: 'bar' } },
      gives: /<c:chart /,
    },
    {
      after: [{ op: 'insert_chart', paragraph: 1, form: 'column' }],
      edit: {
        chart: 'Chart 1',
        data: [
          ['', 'Sales'],
          [2024, 12],
          [2025, 15],
        ],
      },
      gives: /<c:chart /,
    },
  ],
  unlink_fields: {
    after: [{ op: 'insert_field', paragraph: 1, code: 'AUTHOR', shown: 'Ann' }],
    edit: { paragraph: 1 },
    gives: /<w:p><w:r><w:t>Ann<\/w:t><\/w:r><w:r><w:t>three/,
  },
  lock_fields: {
    after: [{ op: 'insert_field', paragraph: 1, code: 'AUTHOR', shown: 'Ann' }],
    edit: { paragraph: 1, locked: true },
    gives: /fldLock="1"/,
  },
  insert_merge_rule: {
    edit: { paragraph: 1, code: 'IF { MERGEFIELD City } = "Rome" "Ave"' },
    gives: / IF .* MERGEFIELD City .*three/s,
  },
  insert_labels: [
    {
      edit: { sheet: 'letter6', text: 'Ann\nBonn' },
      gives: /<w:tbl>(.*>Ann<.*>Bonn<){6}.*<w:pgSz w:w="12240" w:h="15840"\/>.*One two/s,
    },
    {
      edit: { sheet: 'letter6', text: 'Ann', row: 2, column: 2 },
      gives:
        /<w:tbl>(?:(?!>Ann<|<\/w:tr>).)*<\/w:tr>(?:(?!>Ann<).)*(?:<\/w:tc>(?:(?!>Ann<).)*){2}>Ann<(?!.*>Ann<)/s,
    },
  ],
  update_labels: {
    after: [{ op: 'insert_labels', sheet: 'letter6', text: 'Ann' }],
    edit: { paragraph: 0 },
    gives: /<w:tbl>((?! NEXT ).)*>Ann<(.* NEXT .*>Ann<){5}.*three/s,
  },
  insert_envelope: {
    edit: { to: 'Ann', from: 'Bob', size: 'dl' },
    gives: />Bob<.*>Ann<.*w:w="12474".*One two/s,
  },
  insert_field: [
    { edit: { paragraph: 1, code: 'AUTHOR', shown: 'Ann' }, gives: / AUTHOR .*>Ann<.*three/s },
    {
      edit: { paragraph: 1, code: 'IF { PAGE } = 1 "a\nb"', shown: 'a' },
      gives: /> IF <.*"begin"\/>.*> PAGE <.*"end"\/>.*> = 1 "a<.*<w:cr\/>.*>b" </s,
    },
  ],
  insert_control: [
    { edit: { paragraph: 0, within: 'two', control: 'text' }, gives: /<w:text\/>.*<w:sdtContent>.*>two</s },
    {
      edit: { paragraph: 0, through: 1, control: 'richText' },
      gives: /<w:sdtContent><w:p>.*three.*<\/w:sdt>/s,
    },
    {
      edit: { paragraph: 1, control: 'checkbox' },
      gives: /mc:Ignorable="w14".*<w14:checked w14:val="0"\/>.*☐/s,
    },
    { edit: { paragraph: 1, control: 'date' }, gives: /<w:showingPlcHdr\/><w:date>.*tap to enter a date/s },
    {
      edit: { paragraph: 1, control: 'picture' },
      gives: /<w:showingPlcHdr\/><w:picture\/><\/w:sdtPr><w:sdtContent><w:r><w:drawing>/,
    },
  ],
  fill_in: [
    {
      after: [{ op: 'insert_control', paragraph: 1, control: 'checkbox' }],
      edit: { paragraph: 1, value: true },
      gives: /<w14:checked w14:val="1"\/>.*☒/s,
    },
    {
      after: [{ op: 'insert_control', paragraph: 1, control: 'date' }],
      edit: { paragraph: 1, value: '2024-02-29' },
      gives: /<w:date w:fullDate="2024-02-29T00:00:00Z">((?!PlaceholderText).)*>2\/29\/2024</s,
    },
    {
      after: [{ op: 'insert_form_field', paragraph: 1, field: 'text' }],
      edit: { paragraph: 1, value: 'Ann' },
      gives: /w:name="Text1".* FORMTEXT .*>Ann<.*three/s,
    },
  ],
  set_control: [
    {
      after: [{ op: 'insert_control', paragraph: 1, control: 'dropDown' }],
      edit: {
        paragraph: 1,
        title: 'Size',
        appearance: 'tags',
        contentLocked: true,
        choices: [{ displayText: 'Small', value: 's' }],
      },
      gives:
        /<w:alias w:val="Size"\/><w:id [^>]*\/><w15:appearance w15:val="tags"\/><w:lock w:val="contentLocked"\/>.*<w:listItem w:displayText="Small" w:value="s"\/>/s,
    },
  ],
  remove_control: {
    after: [{ op: 'insert_control', paragraph: 0, within: 'two', control: 'text' }],
    edit: { paragraph: 0, within: 'two' },
    gives: /<w:body>((?!sdt).)*>two<((?!sdt).)*<\/w:body>/s,
  },
  insert_form_field: {
    edit: { paragraph: 1, field: 'dropdown' },
    gives: /<w:bookmarkStart [^>]*w:name="Dropdown1"\/>.*<w:ddList\/>.* FORMDROPDOWN .*three/s,
  },
  set_form_field: {
    after: [{ op: 'insert_form_field', paragraph: 1, field: 'text' }],
    edit: { paragraph: 1, name: 'Sum', textType: 'calculated', formula: '=2*3', format: '0.0' },
    gives: /w:name="Sum".*<w:type w:val="calculated"\/><w:format w:val="0.0"\/>.* =2\*3 .*>6.0</s,
  },
  insert_contents: {
    after: [{ op: 'apply_style', paragraph: 2, style: 'Heading 1' }],
    edit: { paragraph: 0 },
    gives: /TOC .*One two/s,
  },
  move_section: {
    after: [
      { op: 'apply_style', paragraph: 0, style: 'Heading 1' },
      { op: 'apply_style', paragraph: 2, style: 'Heading 1' },
    ],
    edit: { paragraph: 0, to: 'down' },
    gives: />four<.*>One two<.*>three</s,
  },
  set_drop_cap: [
    {
      edit: { paragraph: 0, position: 'drop' },
      gives: /<w:framePr w:dropCap="drop" w:lines="3".*<w:sz w:val="\d+"\/><\/w:rPr><w:t>O<.*>ne two</s,
    },
    {
      after: [{ op: 'set_drop_cap', paragraph: 0, position: 'margin' }],
      edit: { paragraph: 0, position: 'none' },
      gives: /<w:body><w:p><w:r><w:t>O<\/w:t><\/w:r><w:r><w:t>ne two</s,
    },
  ],
  combine_text: [
    {
      edit: { paragraph: 0, within: 'two', size: 6, font: 'Arial' },
      gives: /eq \\o\(\\s\\up \d+\(<.*"Arial".*<w:sz w:val="12"\/>.*>tw<.*>\),\\s\\do \d+\(<.*>o<.*>\)\)</s,
    },
    { edit: { text: 'four', everywhere: true }, gives: /eq .*>fo<.*>ur<.*>\)\)</s },
  ],
  enclose_text: {
    edit: { paragraph: 0, within: 'two', sign: '○' },
    gives: /eq \\o\\ac\(<.*"Segoe UI Symbol".*>○<.*>two</s,
  },
  separate_text: {
    after: [{ op: 'combine_text', paragraph: 0, within: 'two' }],
    edit: { paragraph: 0 },
    gives: /<w:body>((?!fldChar).)*two((?!fldChar).)*<\/w:body>/s,
  },
  set_phonetic_guide: [
    {
      edit: { paragraph: 0, within: 'two', text: 'tu' },
      gives: /<w:hpsBaseText w:val="20"\/>.*<w:rt>.*>tu<.*<w:rubyBase><w:r><w:t>two</s,
    },
    {
      after: [{ op: 'set_phonetic_guide', paragraph: 0, within: 'two', text: 'tu' }],
      edit: { paragraph: 0, within: 'two', text: 'too', size: 4, raise: 9, font: 'Arial', align: 'left' },
      gives:
        /<w:rubyAlign w:val="left"\/><w:hps w:val="8"\/><w:hpsRaise w:val="18"\/>((?!ruby>).)*"Arial"((?!ruby>).)*>too<.*<w:rubyBase><w:r><w:t>two</s,
    },
    {
      after: [{ op: 'set_phonetic_guide', paragraph: 0, within: 'two', text: 'tu' }],
      edit: { paragraph: 0, text: '' },
      gives: /<w:body>((?!ruby).)*two((?!ruby).)*<\/w:body>/s,
    },
  ],
  insert_table_field: {
    after: [{ op: 'mark_entry', paragraph: 1, code: 'XE "three"' }],
    edit: { paragraph: 2, code: 'INDEX \\h "A"' },
    gives: / XE "three" .* INDEX \\h "A" .*four/s,
  },
  insert_caption: [
    {
      edit: { paragraph: 0, label: 'Figure', text: 'Oak' },
      gives: /<w:keepNext\/>.*One two.*w:val="Caption".* SEQ Figure .*> Oak<.*three/s,
    },
    {
      after: [{ op: 'insert_caption', paragraph: 1, label: 'Figure', text: 'Ash' }],
      edit: { paragraph: 0, label: 'Figure', text: 'Oak' },
      gives: /> SEQ Figure ((?!SEQ).)*>1<.*> Oak<.*> SEQ Figure ((?!SEQ).)*>2<.*> Ash</s,
    },
    {
      after: [table],
      edit: { paragraph: 2, label: 'My Map', above: true, chapter: 1 },
      gives: /<w:keepNext\/>.* STYLEREF 1 \\s .*<w:noBreakHyphen\/>.* SEQ My_Map [^<]* \\s 1 .*<w:tbl>/s,
    },
    {
      after: [table],
      edit: { paragraph: 2, label: 'Figure', inCell: true },
      gives: />b<((?!<\/w:tc>).)* SEQ Figure /s,
    },
    {
      after: [{ op: 'insert_caption', paragraph: 0, label: 'Figure', text: 'Ash' }],
      edit: { paragraph: 3, label: 'Figure', text: 'Oak', box: { x: 0, y: 100, width: 200 } },
      gives: /> Ash<.*<wp:wrapSquare.*<w:txbxContent>((?!txbxContent).)*>2<((?!txbxContent).)*> Oak</s,
    },
  ],
  set_bookmark: [
    {
      after: [{ op: 'set_bookmark', paragraph: 0, name: 'here' }],
      edit: { paragraph: 1, through: 2, name: 'Here' },
      gives:
        /<w:body><w:p><w:r><w:t>One two<\/w:t><\/w:r><\/w:p><w:p><w:bookmarkStart w:id="(\d+)" w:name="Here"\/>.*four<\/w:t><\/w:r><w:bookmarkEnd w:id="\1"\/><\/w:p>/s,
    },
    {
      edit: { paragraph: 0, within: 'two', name: 'b' },
      gives: />One <.*<w:bookmarkStart [^>]*\/><w:r><w:t>two</s,
    },
  ],
  remove_bookmark: {
    after: [{ op: 'set_bookmark', paragraph: 0, through: 1, name: 'here' }],
    edit: { name: 'HERE' },
    gives: /<w:body>((?!bookmark).)*<\/w:body>/s,
  },
  mark_entry: [
    {
      edit: { paragraph: 0, within: 'One', code: 'XE "One"' },
      gives: />One<.* XE "One" .*> two</s,
    },
    {
      edit: { paragraph: 0, within: 'One', code: 'XE "a"', everywhere: 'three' },
      gives: />One<.* XE "a" .*> two<.*>three<.* XE "a" .*>four</s,
    },
  ],
  insert_note: [
    {
      edit: { paragraph: 0, note: 'footnote', text: 'R&D' },
      gives: /<w:footnoteRef\/>.* R&amp;D</s,
    },
    {
      edit: { paragraph: 0, note: 'endnote', text: 'own', sign: '*' },
      gives:
        /customMarkFollows="1" w:id="1"\/>((?!three).)*<w:t>\*<.*<w:endnote w:id="1">((?!endnoteRef\/).)*>\*<((?!endnoteRef\/).)* own</s,
    },
  ],
  convert_notes: {
    after: [
      { op: 'insert_note', paragraph: 0, note: 'footnote', text: 'foot' },
      { op: 'insert_note', paragraph: 1, note: 'endnote', text: 'end' },
    ],
    edit: { become: 'swapped' },
    gives:
      /"EndnoteReference"\/><\/w:rPr><w:endnoteReference w:id="(\d+)"\/>.*three<.*<w:footnoteReference .*<w:endnote w:id="\1">.*"EndnoteText".*<w:endnoteRef\/>.* foot</s,
  },
  add_comment: [
    {
      edit: { paragraph: 0, through: 1, text: 'a\tb\nc' },
      gives:
        /<w:commentRangeStart w:id="0"\/><w:r><w:t>One two<.*>three<\/w:t><\/w:r><w:commentRangeEnd w:id="0"\/><w:r>.*<w:commentReference w:id="0"\/>/s,
    },
    { edit: { paragraph: 0, text: 'a\tb\nc' }, gives: /<w:annotationRef\/>.*>a<.*<w:tab\/>.*>b<.*>c</s },
  ],
  answer_comment: {
    after: [question],
    edit: { comment: '0', text: 'because' },
    gives: /<w15:commentEx w15:paraId="(\w+)" w15:done="0"\/>.*w15:paraIdParent="\1"/s,
  },
  change_comment: {
    after: [question],
    edit: { comment: '0', text: 'who' },
    gives: /<w:annotationRef.*>who</s,
  },
  resolve_comment: { after: [question], edit: { comment: '0', done: true }, gives: /w15:done="1"/ },
  delete_comments: {
    after: [question, { op: 'answer_comment', comment: '0', text: 'because' }],
    edit: {},
    gives: /<w:body><w:p><w:r><w:t>One two<\/w:t><\/w:r><\/w:p>/,
  },
  resolve_changes: {
    tracked: true,
    after: [{ op: 'replace_text', find: 'three', text: '3' }],
    edit: { everywhere: true, action: 'reject' },
    gives: /<w:body>((?!<w:ins|<w:del|>3<).)*>three</s,
  },
  track_changes: { edit: { on: true }, gives: /<w:trackRevisions\/>/ },
  track_formatting: { edit: { on: false }, gives: /<w:doNotTrackFormatting\/>/ },
  track_moves: { edit: { on: false }, gives: /<w:doNotTrackMoves\/>/ },
  protect: {
    edit: { mode: 'readOnly', password: '' },
    gives: /<w:documentProtection w:edit="readOnly" w:enforcement="1"\/>/,
  },
  unprotect: {
    after: [{ op: 'protect', mode: 'readOnly', password: 'x' }],
    edit: { password: 'x' },
    gives: /<w:settings[^>]*><\/w:settings>/,
  },
};
