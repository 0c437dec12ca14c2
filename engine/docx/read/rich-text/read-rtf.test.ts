import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WebBlock } from '#docx/model/web-content.ts';
import { readRtf } from './read-rtf.ts';

/** Text with the names of its looks, lines parted by bars. */
function told(blocks: readonly WebBlock[]): string {
  return blocks
    .map(block => {
      if (block.kind === 'table')
        return `[${block.rows.map(row => row.map(cell => `${cell.columns}x${cell.rows}:${told(cell.blocks)}`).join(',')).join(';')}]`;
      const { heading, align, item, runs } = block;
      const mark = `${heading ? `h${heading} ` : ''}${align ?? ''}${item ? `${item.isOrdered ? '#' : '*'}${item.level} ` : ''}`;
      return (
        mark +
        runs
          .map(({ text, look = {}, link, picture, footnote }) => {
            if (footnote) return `(${footnote.map(each => each.text).join('+')})`;
            const says = Object.entries(look).map(([key, value]) =>
              value === true ? key : `${key}=${value}`,
            );
            const all = [...says, ...(link ? [link] : [])];
            return (
              (picture ? `<${picture.type} ${picture.width}x${picture.height}>` : text) +
              (all.length > 0 ? `{${all}}` : '')
            );
          })
          .join('')
      );
    })
    .join('|');
}

const head = String.raw`{\rtf1\ansi\ansicpg1252\deff0{\fonttbl{\f0 Aria}{\f1\fcharset204 Times{\*\falt x};}}{\colortbl;\red255\green0\blue0;}{\stylesheet{ Normal;}{\s1 heading 1;}}{\*\listtable{\list{\listlevel\levelnfc23{\leveltext\'01\u8226 ?;}}\listid7}}{\*\listoverridetable{\listoverride\listid7\ls1}}{\info{\title No}}`;

test('rich text of other programs keeps its looks, lists, links and tables', () => {
  const cases: readonly (readonly [rtf: string, wanted: string])[] = [
    [String.raw`a \b bold\b0  {\i\cf1 red}\par\pard\qc c`, 'a bold{bold} red{italic,color=#ff0000}|centerc'],
    [String.raw`\uc1\u8364?\u-3913 ?\uc0\u233 x\uc2\u8212\'81\'5cy \'80\~\{`, '€\uf0b7éx—y €\u00a0{'],
    [String.raw`{\shp{\*\shpinst{\sp{\sn shapeType}{\sv 202}}{\shptxt Box\par}}{\shprslt old}}`, 'Box'],
    [String.raw`\f1\'cf\'f0\f0\'cf`, 'Пр{family=Times}Ï{family=Aria}'],
    [
      String.raw`\pard\s1 Title\par\pard{\listtext x}\ls1\ilvl0 one\par\pard{\pntext 1.}{\*\pn\pnlvlbody\pndec}two\par`,
      'h1 Title|*0 one|#0 two',
    ],
    [
      String.raw`{\field{\*\fldinst HYPERLINK "https://a.example"}{\fldrslt here}}{\field{\*\fldinst HYPERLINK "file:///x"}{\fldrslt  not}}`,
      'here{https://a.example} not',
    ],
    [
      String.raw`\trowd\clvmgf\cellx1000\cellx2000\cellx3000\pard\intbl a\cell b\cell c\cell\row\trowd\clvmrg\cellx1000\cellx3005\pard\intbl\cell d\par e\cell\row\pard after`,
      '[1x2:a,1x1:b,1x1:c;2x1:d|e]|after',
    ],
    [
      String.raw`\trowd\cellx1000\pard\intbl out\par\pard\itap2 in\nestcell{\*\nesttableprops\trowd\cellx500\nestrow}{\nonesttables\par}\pard\intbl end\cell\row\pard`,
      '[1x1:out|[1x1:in]|end]',
    ],
    [
      String.raw`{\pict\pngblip\picwgoal200\pichgoal100 89504e47}{\*\shppict{\pict\jpegblip\picwgoal40\pichgoal40 ffd8}}`,
      '<image/png 10x5><image/jpeg 2x2>',
    ],
    [
      String.raw`a{\super\chftn}{\footnote\pard\plain\s15{\super\chftn} see {\i b}\par c\par}, d{\uldash e\caps f}\par{\footnote open`,
      'a(see +b+\nc), de{underline}f{underline,capitals}|(open)',
    ],
    [String.raw`{\*\unknown no}{\v hidden}yes}}} more`, 'yes more'],
  ];
  for (const [rtf, wanted] of cases) assert.equal(told(readRtf(`${head}${rtf}}`)), wanted, rtf);
});

test('tab stops and new sections come along', () => {
  const [, one, two, three] = readRtf(
    String.raw`{\rtf1 a\sect\sectd\pard\tx720\tqr\tldot\tx9000 b\tab c\par\pard d\sect\sectd\sbknone e}`,
  );
  const tabs = [
    { alignment: 'left', position: 36 },
    { alignment: 'right', leader: 'dot', position: 450 },
  ];
  assert.deepEqual(one?.kind === 'paragraph' && one.setting, { tabs, isOnNewPage: true });
  assert.ok([two, three].every(each => each?.kind === 'paragraph' && !each.setting?.isOnNewPage));
});

test('paragraphs, lists and cells are set as the program had them', () => {
  const styled = String.raw`{\colortbl;\red255\green0\blue0;}{\stylesheet{ Normal;}{\s5\li400\b Aside;}{\s6\sbasedon5\b0\i Remark;}}`;
  const list = String.raw`{\*\listtable{\list{\listlevel\levelnfc1\levelstartat3{\leveltext\'03(\'00);}{\levelnumbers\'02;}\fi-360\li720}\listid9}}{\*\listoverridetable{\listoverride\listid9\ls2}}`;
  const [aside, remark, wide, page, item, older, cells, lined, boxed] = readRtf(
    String.raw`{\rtf1${styled}${list}\pard\s5 aside\par\pard\s6 remark\par\pard\li720\fi-360\sb120\sl480\slmult1\fs20 {\scaps wide}\par\pard\pagebb a\page b\par` +
      String.raw`\pard\ls2 c\par\pard{\*\pn\pnlvlbody\pnucrm\pnstart2{\pntxta )}}d\par` +
      String.raw`\trowd\clbrdrt\brdrdb\brdrw20\clbrdrb\brdrnone\clvertalc\cellx900\pard\intbl e\cell\row` +
      String.raw`\pard\brdrt\brdrs\brdrw15\brsp20\brdrcf1\brdrb\brdrdb\cbpat1 f{\expndtw-30 g}\par\pard\box\brdrdot h}`,
  );
  assert.partialDeepStrictEqual(aside, {
    setting: { left: 20 },
    runs: [{ text: 'aside', look: { bold: true } }],
  });
  const style = { name: 'Remark', look: { bold: false, italic: true }, setting: { left: 20 } };
  assert.partialDeepStrictEqual(remark, { style, runs: [{ text: 'remark', look: style.look }] });
  assert.partialDeepStrictEqual(wide, {
    setting: { left: 36, firstLine: -18, before: 6, line: [2, 'lines'] },
    runs: [{ look: { smallCaps: true } }],
  });
  assert.partialDeepStrictEqual(page, {
    setting: { isOnNewPage: true },
    runs: [{ text: 'a' }, { text: '\f' }, { text: 'b' }],
  });
  const level = { format: 'upperRoman', text: '(%1)', start: 3, left: 36, hanging: 18 };
  assert.partialDeepStrictEqual(item, { item: { isOrdered: true, levels: [level] } });
  assert.partialDeepStrictEqual(older, {
    item: { start: 2, levels: [{ format: 'upperRoman', text: '%1)' }] },
  });
  const lines = { top: { style: 'double', sz: 8, color: 'auto' } };
  assert.partialDeepStrictEqual(cells, { hasOwnLines: true, rows: [[{ lines, align: 'center' }]] });
  const color = 'FF0000';
  assert.partialDeepStrictEqual(lined, {
    setting: {
      lines: { top: { style: 'single', sz: 6, color }, bottom: { style: 'double', sz: 4 } },
      background: '#ff0000',
    },
    runs: [{ text: 'f' }, { text: 'g', look: { spacing: -1.5 } }],
  });
  const dotted = { style: 'dotted', sz: 4, color: 'auto' };
  const setting = { lines: { top: dotted, left: dotted, bottom: dotted, right: dotted } };
  assert.partialDeepStrictEqual(boxed, { setting });
});
