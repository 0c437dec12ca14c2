/*
 * Runs `replaceRange` over small hand-written paragraphs and compares the serialized result with
 * the markup expected. Builders make the runs, fields and marks as strings, `replaced` parses a
 * body, edits it and gives its content back, and tables of cases feed it. Because most comparisons
 * are of whole strings, an empty properties element or another order of attributes counts as a
 * difference. The first tests edit untracked; later ones pass a tracking stamp and look at the
 * records it leaves.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { elements } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { paragraphText } from './inline-items.ts';
import { type ReplaceOptions, replaceRange } from './replace-range.ts';

/**
 * Without a look the whole `w:rPr` is left out, since an empty one would make the strings differ.
 */
const t = (text: string, look = '') => `<w:r>${look && `<w:rPr>${look}</w:rPr>`}<w:t>${text}</w:t></w:r>`;
const p = (...content: string[]) => `<w:p>${content.join('')}</w:p>`;
/**
 * `result` is markup, not plain text, and it alone gives the field its length: `field('PAGE',
 * t('12'))` takes two offsets.
 */
const field = (code: string, result: string) =>
  `<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>${code}</w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r>${result}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;
/**
 * Offsets count UTF-16 units, so this one sign takes two: the caret behind it is at 2, and behind
 * a letter it spans 1 to 3.
 */
const emoji =
  '<w:r><mc:AlternateContent><mc:Choice Requires="w16se"><w16se:symEx/></mc:Choice><mc:Fallback><w:t>😊</w:t></mc:Fallback></mc:AlternateContent></w:r>';
/**
 * A field without a separator or result takes no offset here: in a, mark, bc the range 0 to 2
 * removes a, the mark and b.
 */
const indexMark =
  '<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>XE a</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>';
/**
 * Counts as one character, although it has no result either. All its runs are bold, so that a bold
 * replacement shows where the look came from.
 */
const prompt = ['fldChar w:fldCharType="begin"', 'instrText', 'fldChar w:fldCharType="end"']
  .map(
    tag =>
      `<w:r><w:rPr><w:b/></w:rPr><w:${tag}>${tag === 'instrText' ? 'MACROBUTTON X [Name]' : ''}</w:${tag.split(' ')[0]}></w:r>`,
  )
  .join('');
/**
 * Built like the index mark, yet it takes one offset: between a and b it is the range 1 to 2.
 */
const equation =
  '<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>eq \\f(1,2)</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>';
const ann = { author: 'Ann', date: '2026-01-02T03:04:05Z' };
/**
 * Attributes stand in the order in which a new record is written, and the date equals that of
 * `ann`, so that strings can be compared.
 */
const by = (id: number, author = 'Ann') => `w:id="${id}" w:author="${author}" w:date="2026-01-02T03:04:05Z"`;

/** Replaces from `lo` in the first paragraph to `hi` in the last one, and gives the body's content. */
function replaced(body: string, lo: number, hi: number, text: string, options?: ReplaceOptions): string {
  const parent = parseElement(`<w:body>${body}</w:body>`);
  let id = 7;
  // Ids start at 7 in each call, above the 1 and 2 that the samples use: `by(7)` in an expected
  // result is a new record, `by(1)` one that was there. The fixed paragraph id never shows, as it
  // replaces only an attribute that exists and the samples have none.
  const context = { prefix: 'w', nextId: () => String(id++), newParaId: () => '0000000A' };
  // The edit changes `parent` in place, so its return value with the caret isn't needed here.
  replaceRange(context, parent, elements(parent, 'p'), lo, hi, text, options);
  return parent.children.map(serialize).join('');
}

test('typed text goes where a person expects it, in the look of the text around it', () => {
  const bold = '<w:b/>';
  const link = (text: string) => `<w:hyperlink r:id="rId1">${t(text)}</w:hyperlink>`;
  const mark = (kind: string, id = 1) => `<w:bookmark${kind} w:id="${id}"/>`;
  // Each row holds name, body, `lo`, `hi`, text and expected body. `lo` counts in the first
  // paragraph and `hi` in the last: with ab and cd, 1 and 1 remove b, the break and c, which
  // leaves ad.
  const cases: [string, string, number, number, string, string][] = [
    ['within a run', p(t('abc')), 1, 1, 'X', p(t('aXbc'))],
    ['at a seam it looks like the text before', p(t('a', bold), t('b')), 1, 1, 'X', p(t('aX', bold), t('b'))],
    ['at the beginning like the text behind', p(t('a', bold)), 0, 0, 'X', p(t('Xa', bold))],
    ['over a selection like its first letter', p(t('a'), t('bc', bold)), 1, 3, 'X', p(t('a'), t('X', bold))],
    ['behind a link it is outside', p(link('a')), 1, 1, 'X', p(link('a'), t('X'))],
    ['within a link it is inside', p(link('ab')), 1, 1, 'X', p(link('aXb'))],
    [
      'into a bookmark that holds text',
      p(mark('Start'), t('a'), mark('End')),
      0,
      0,
      'X',
      p(mark('Start'), t('Xa'), mark('End')),
    ],
    ['before an empty one', p(mark('Start'), mark('End')), 0, 0, 'X', p(t('X'), mark('Start'), mark('End'))],
    ['a bookmark goes with its text', p(t('a'), mark('Start'), t('b'), mark('End'), t('c')), 0, 3, '', p()],
    ['a field goes whole', p(t('a'), field('PAGE', t('12'))), 1, 3, '', p(t('a'))],
    ['an index mark goes with its text', p(t('a'), indexMark, t('bc')), 0, 2, '', p(t('c'))],
    ['a word that goes on isn’t cut by it', p(t('ab'), indexMark), 2, 2, 'c', p(t('abc'), indexMark)],
    ['other text stands behind it', p(t('ab'), indexMark), 2, 2, '-c', p(t('ab'), indexMark, t('-c'))],
    ['and stays beside that', p(t('ab'), indexMark, t('c')), 0, 2, '', p(indexMark, t('c'))],
    ['behind an emoji', p(emoji), 2, 2, 'X', p(emoji, t('X'))],
    ['an emoji goes whole', p(t('a'), emoji, t('b')), 1, 3, '', p(t('ab'))],
    ['over the prompt of a template like that', p(t('a'), prompt), 1, 2, 'X', p(t('a'), t('X', bold))],
    ['an equation that a field draws goes whole', p(t('a'), equation, t('b')), 1, 2, '', p(t('ab'))],
    ['a break splits', p(t('ab')), 1, 1, '\n', p(t('a')) + p(t('b'))],
    ['paragraphs run together', p(t('ab')) + p(t('cd')), 1, 1, '', p(t('ad'))],
    ['a link that their ends had cut is one', p(link('ab')) + p(link('cd')), 1, 1, '', p(link('ad'))],
    [
      'characters of their own elements',
      p(t('a')),
      1,
      1,
      '\t\v<',
      `<w:p><w:r><w:t>a</w:t><w:tab/><w:br/><w:t>&lt;</w:t></w:r></w:p>`,
    ],
  ];
  const rtl = '<w:rtl/>';
  // The figures and the bracket behind the Hebrew word stay in its run, and a new run begins only
  // at the Latin b. The word has four letters, so 4 is its end, and 5 is behind the space that
  // follows it.
  cases.push(
    ['Hebrew says so', p(t('a ')), 2, 2, 'שלום 12 (b)', p(t('a '), t('שלום 12 (', rtl), t('b)'))],
    ['typed on with a figure', p(t('שלום', rtl)), 4, 4, ' 1', p(t('שלום 1', rtl))],
    ['English behind it', p(t('שלום ', rtl)), 5, 5, 'b', p(t('שלום ', rtl), t('b'))],
  );
  const named = (name: string) => `<w:bookmarkStart w:id="1" w:name="${name}"/>`;
  // Both are one character long, so that offset 1 is the end of the bookmark's text in either
  // case.
  const [heading, number] = [t('a'), field('SEQ Figure', t('1'))];
  const referred = (text: string) => p(named('_Ref1'), text, mark('End'));
  cases.push(
    ['what is referred to goes on with its heading', referred(heading), 1, 1, 'X', referred(t('aX'))],
    ['not with the next paragraph', referred(heading), 1, 1, '\nX', referred(heading) + p(t('X'))],
    [
      'nor does the number of a caption',
      referred(number),
      1,
      1,
      'X',
      referred(number).replace('</w:p>', `${t('X')}</w:p>`),
    ],
    [
      'nor what a person named',
      p(named('a'), heading, mark('End')),
      1,
      1,
      'X',
      p(named('a'), heading, mark('End'), t('X')),
    ],
  );
  for (const [name, body, lo, hi, text, expected] of cases)
    assert.equal(replaced(body, lo, hi, text), expected, name);
  // The field is one atomic item from 0 to 2. Offset 1 would cut it, while 0 and 2 are its edges.
  assert.throws(() => replaced(p(field('PAGE', t('12'))), 1, 1, 'X'), /Select the whole reference/);
});

test('the paragraph that keeps its text keeps its look, and a section ends where it ended', () => {
  const heading = '<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>';
  const section = '<w:pPr><w:sectPr><w:cols/></w:sectPr></w:pPr>';
  // The a in front of the removed break keeps the heading's properties alive; in the next two
  // cases no text is left before the break, and the last paragraph's properties win. An index mark
  // isn't text, but it stays.
  assert.equal(replaced(p(heading, t('a')) + p(t('b')), 1, 0, ''), p(heading, t('ab')));
  assert.equal(replaced(p(heading) + p(t('b')), 0, 0, ''), p(t('b')));
  assert.equal(replaced(p(indexMark) + p(t('b')), 0, 0, ''), p(indexMark, t('b')));
  // The new first half is a copy of the properties without the section, or the section would end
  // twice. Its emptied `w:pPr` stays.
  assert.equal(replaced(p(section, t('ab')), 1, 1, '\n'), p('<w:pPr></w:pPr>', t('a')) + p(section, t('b')));
  const both = replaced(p(heading, t('a')) + p(section, t('b')), 1, 0, '');
  // `slice(7)` cuts off the opening `<w:pPr>`, so the section lands behind the heading's style
  // within one element.
  assert.equal(both, p(heading.replace('</w:pPr>', `${section.slice(7)}`), t('ab')));
});

test('tracked edits keep what was there and say who changed it', () => {
  const track = { track: ann };
  const deleted = (text: string) => `<w:r><w:delText>${text}</w:delText></w:r>`;
  // One's own insertion grows under its old id, and deleting from it leaves no record. Another's
  // insertion stays, with the deletion nested inside it. A break is recorded in the properties of
  // the paragraph that it ends, so removing one still leaves two paragraphs.
  const cases: [string, string, number, number, string, string][] = [
    ['typing', p(t('ab')), 1, 1, 'X', p(t('a'), `<w:ins ${by(7)}>${t('X')}</w:ins>`, t('b'))],
    ['typing on', p(`<w:ins ${by(1)}>${t('X')}</w:ins>`), 1, 1, 'Y', p(`<w:ins ${by(1)}>${t('XY')}</w:ins>`)],
    ['deleting', p(t('ab')), 1, 2, '', p(t('a'), `<w:del ${by(7)}>${deleted('b')}</w:del>`)],
    ['deleting own text', p(t('a'), `<w:ins ${by(1)}>${t('X')}</w:ins>`), 1, 2, '', p(t('a'))],
    [
      "deleting another's",
      p(`<w:ins ${by(1, 'Bob')}>${t('X')}</w:ins>`),
      0,
      1,
      '',
      p(`<w:ins ${by(1, 'Bob')}><w:del ${by(7)}>${deleted('X')}</w:del></w:ins>`),
    ],
    [
      "deleting another's in text that one has moved",
      p(`<w:moveTo ${by(1)}><w:ins ${by(2, 'Bob')}>${t('X')}</w:ins></w:moveTo>`),
      0,
      1,
      '',
      p(
        `<w:moveTo ${by(1)}><w:ins ${by(2, 'Bob')}><w:del ${by(7)}>${deleted('X')}</w:del></w:ins></w:moveTo>`,
      ),
    ],
    [
      'a break that goes',
      p(t('a')) + p(t('b')),
      1,
      0,
      '',
      p(`<w:pPr><w:rPr><w:del ${by(7)}/></w:rPr></w:pPr>`, t('a')) + p(t('b')),
    ],
    [
      'a break that comes',
      p(t('ab')),
      1,
      1,
      '\n',
      p(`<w:pPr><w:rPr><w:ins ${by(7)}/></w:rPr></w:pPr>`, t('a')) + p(t('b')),
    ],
  ];
  for (const [name, body, lo, hi, text, expected] of cases)
    assert.equal(replaced(body, lo, hi, text, track), expected, name);
  const simple = `<w:fldSimple w:instr="PAGE">${t('1')}</w:fldSimple>`;
  const gone = replaced(p(simple), 0, 1, '', track);
  // Within a tracked change a simple field is written out as a complex one, whose instruction and
  // result can each be marked as deleted.
  assert.match(gone, /begin.*<w:delInstrText xml:space="preserve">PAGE.*separate.*<w:delText>1<.*end/);
  // Text whose deletion is tracked still counts in the paragraph's text, and so in offsets.
  assert.equal(paragraphText(parseElement(gone)), '1');
});

test('a bookmark stays with its own paragraph, and goes with it', () => {
  const edge = (kind: string, id: number) => `<w:bookmark${kind} w:id="${id}"/>`;
  const named = (text: string, id: number) => p(edge('Start', id), text && t(text), edge('End', id));
  const cases: [string, string, number, number, string, string][] = [
    ['deleted with its end', named('a', 1) + named('b', 2), 0, 0, '', named('b', 2)],
    ['from the end of the one before', p(t('x')) + named('a', 1), 1, 1, '', p(t('x'))],
    ['emptied before', named('', 1) + named('b', 2), 0, 0, '', named('b', 2)],
    ['emptied behind', named('a', 1) + named('', 2), 1, 0, '', named('a', 1)],
    ['typed anew', named('a', 1), 0, 1, 'X', named('X', 1)],
    ['a paragraph comes before it', named('b', 2), 0, 0, 'a\n', p(t('a')) + named('b', 2)],
    ['a word comes before it', named('b', 2), 0, 0, 'a', named('ab', 2)],
  ];
  for (const [name, body, lo, hi, text, expected] of cases)
    assert.equal(replaced(body, lo, hi, text), expected, name);
  const tracked = replaced(named('a', 1) + named('b', 2), 0, 0, '', { track: ann });
  // Reduces markup to bookmark letters, ids and text: a start with id 1 becomes S1, and other tags
  // vanish.
  const marks = (xml: string) => xml.replace(/<w:bookmark(\w)\w+ w:id="(\d)"\/>|<[^>]+>/g, '$1$2');
  assert.equal(marks(tracked), 'S1aE1S2bE2');
});

test('marks that stand between paragraphs keep their order', () => {
  const edge = (kind: string) => `<w:bookmark${kind} w:id="1"/>`;
  const body = p(t('a')) + edge('Start') + p(t('b'), edge('End'), t('c'));
  // Two paragraphs become one, so the start that stood between them moves in front; behind it, it
  // would follow its own end.
  assert.equal(replaced(body, 1, 0, ''), edge('Start') + p(t('ab'), edge('End'), t('c')));
  const tracked = replaced(body, 0, 1, '', { track: ann });
  // A tracked deletion keeps both paragraphs, each is replaced in its place, and the start stays
  // between them.
  assert.match(tracked, /^<w:p>.*<\/w:p><w:bookmarkStart[^>]*><w:p>.*bookmarkEnd.*<\/w:p>$/);
});

test('paragraphs that run together end as tracked as the last one did', () => {
  const end = (kind: string) => `<w:pPr><w:rPr><w:${kind} ${by(1)}/></w:rPr></w:pPr>`;
  const joined = (first: string, last: string) => replaced(p(first, t('a')) + p(last, t('b')), 1, 0, '');
  assert.equal(joined('', end('del')), p(end('del'), t('ab')));
  // The first paragraph's insertion record goes with its break. The emptied `w:rPr` is removed,
  // but the `w:pPr` around it isn't.
  assert.equal(joined(end('ins'), ''), p('<w:pPr></w:pPr>', t('ab')));
});
