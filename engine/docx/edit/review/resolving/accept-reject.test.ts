/*
 * Checks how tracked changes are found, listed, stepped through, and accepted or rejected. Some
 * tests hand written markup to a fresh session, resolve it and compare the resulting XML letter by
 * letter; others make tracked edits through a session, reject them and expect the state from
 * before. Sessions carry their document and selection from one run to the next, so the order of
 * select, run and listing matters, and places have to be listed again after each resolution.
 * Offsets count deleted text as long as its deletion is unresolved.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { elements } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { hasChanges, listedChanges } from '#docx/edit/review/listed-changes.ts';
import { nextChange } from '#docx/edit/review/next-change.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { deleteTo } from '#docx/edit/typing/delete-text.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { resolveAll, resolveSelected } from './accept-reject.ts';

const track = { author: 'Ann' };
/**
 * Tests often reuse an id for several changes, so what belongs together has to follow from place,
 * author and kind rather than from the id.
 */
const by = (id: number, author = 'Ann') => `w:id="${id}" w:author="${author}"`;
/**
 * Without a look no w:rPr is written at all. Expected markup is compared as a string, so an empty
 * element would already make a difference.
 */
const t = (text: string, look = '') => `<w:r>${look && `<w:rPr>${look}</w:rPr>`}<w:t>${text}</w:t></w:r>`;
/**
 * Deleted text sits in w:delText. Rejecting a deletion has to turn it back into w:t, which is why
 * expectations use t where the input uses gone.
 */
const gone = (text: string) => `<w:r><w:delText>${text}</w:delText></w:r>`;
const p = (...content: string[]) => `<w:p>${content.join('')}</w:p>`;
const mathNamespace = 'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
/**
 * An ins or del among the run properties of a paragraph's settings concerns the paragraph's end,
 * not its words. Rejecting a new end, or accepting a deleted one, joins the paragraph with the
 * next.
 */
const mark = (kind: string) => `<w:pPr><w:rPr><w:${kind} ${by(5)}/></w:rPr></w:pPr>`;

/** The texts of all paragraphs, with how they are set. */
const settings = ({ document }: WordEditorSession) =>
  document.paragraphs.map(({ node, text }) => [
    text,
    ...elements(node, 'pPr').flatMap(each => elements(each)),
  ]);

/**
 * Parses the body anew on each call, so one resolution can't influence another. What comes back is
 * the raw markup between the body tags, including an empty w:pPr that a resolved paragraph end
 * leaves behind. The selection matters for resolveSelected; for resolveAll the default caret will
 * do.
 */
function resolved(body: string, command: WordCommand, selection: WordSelection = caretAt(0, 0)): string {
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  session.select(selection);
  session.run('Review', command);
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  return /<w:body>(.*)<\/w:body>/s.exec(xml)![1]!;
}

test('accepting keeps what was changed to, rejecting what it was before', () => {
  const ins = (id: number, content: string) => `<w:ins ${by(id)}>${content}</w:ins>`;
  const del = (id: number, content: string) => `<w:del ${by(id)}>${content}</w:del>`;
  // The range markers share one id and the content takes that id plus 2, so From with 7 uses 7 and
  // 9 while To with 8 uses 8 and 10. The name m ties both halves together.
  const moved = (to: string, id: number, content: string) =>
    `<w:move${to}RangeStart ${by(id)} w:name="m"/><w:move${to} ${by(id + 2)}>${content}</w:move${to}><w:move${to}RangeEnd w:id="${id}"/>`;
  // Bold is the present look and italic the one before, so accepting leaves w:b and rejecting
  // leaves w:i.
  const was = `<w:b/><w:rPrChange ${by(3)}><w:rPr><w:i/></w:rPr></w:rPrChange>`;
  // The look appears twice, once for the fraction itself and once for the letter in it, and both
  // have to be resolved.
  const fraction = (look: string) =>
    `<m:oMath ${mathNamespace}><m:f><m:fPr><m:ctrlPr><w:rPr>${look}</w:rPr></m:ctrlPr></m:fPr><m:num><m:r><m:rPr><m:nor/></m:rPr><w:rPr>${look}</w:rPr><m:t>x</m:t></m:r></m:num></m:f></m:oMath>`;
  // A row is marked in its own properties. Where the row stays, the emptied w:trPr stays too;
  // where it goes, its cells go with it, and a table that loses its last row disappears
  // altogether.
  const row = (kind: string, text: string) =>
    `<w:tr><w:trPr><w:${kind} ${by(6)}/></w:trPr><w:tc>${p(t(text))}</w:tc></w:tr>`;
  // A control outlives the loss of its text when its paragraph was there before: the cell case
  // keeps it around an empty paragraph. If the paragraph's end is new as well, rejecting removes
  // the control together with the paragraph.
  const control = (content: string) => `<w:sdt><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  // A link whose only text is rejected goes too, since nothing would be left to click.
  const link = (content: string) => `<w:hyperlink w:anchor="b">${content}</w:hyperlink>`;
  const comment = '<w:r><w:commentReference w:id="9"/></w:r>';
  const bookmarkStart = '<w:bookmarkStart w:id="9" w:name="b"/>';
  const commentStart = '<w:commentRangeStart w:id="9"/>';
  // A comment goes when all the text it covers goes, along with both range marks and the
  // reference. If it reaches on into the next paragraph, its start stays although the words right
  // behind it went.
  const commentEnd = `<w:commentRangeEnd w:id="9"/>${comment}`;
  // The end of a bookmark may lie within deleted text or between two paragraphs that are joined.
  // Either way it has to survive, or the start would be left without its partner.
  const bookmarkEnd = '<w:bookmarkEnd w:id="9"/>';
  const plainRow = `<w:tr><w:tc>${p(t('y'))}</w:tc></w:tr>`;
  // Each case holds a name, the body, the body once accepted and the body once rejected. In the
  // first one a stays, b came and c went, so accepting gives ab and rejecting gives ac. Text that
  // was inserted and then deleted disappears both ways: accepting carries out the deletion,
  // rejecting takes back the insertion. With several deleted ends in a row, accepting removes
  // those paragraphs entirely, and the text behind them keeps its own settings without an empty
  // w:pPr.
  const cases: [string, string, string, string][] = [
    ['text', p(t('a'), ins(1, t('b')), del(2, gone('c'))), p(t('ab')), p(t('ac'))],
    ['deleted insertions', p(ins(1, del(2, gone('x'))), t('a')), p(t('a')), p(t('a'))],
    ['looks', p(t('a', was)), p(t('a', '<w:b/>')), p(t('a', '<w:i/>'))],
    ['looks in an equation', p(fraction(was)), p(fraction('<w:b/>')), p(fraction('<w:i/>'))],
    [
      'a new end',
      p(mark('ins'), t('a')) + p(t('b')),
      p('<w:pPr></w:pPr>', t('a')) + p(t('b')),
      p('<w:pPr></w:pPr>', t('ab')),
    ],
    [
      'an end that went',
      p(mark('del'), t('a')) + p(t('b')),
      p('<w:pPr></w:pPr>', t('ab')),
      p('<w:pPr></w:pPr>', t('a')) + p(t('b')),
    ],
    [
      'an end that went before the end of a bookmark',
      p(mark('del'), t('a')) + bookmarkEnd + p(t('b')),
      p('<w:pPr></w:pPr>', t('a'), bookmarkEnd, t('b')),
      p('<w:pPr></w:pPr>', t('a')) + bookmarkEnd + p(t('b')),
    ],
    [
      'text in a control that fills a cell',
      `<w:tbl><w:tr><w:tc>${control(p(ins(1, t('x'))))}</w:tc></w:tr></w:tbl>${p()}`,
      `<w:tbl><w:tr><w:tc>${control(p(t('x')))}</w:tc></w:tr></w:tbl>${p()}`,
      `<w:tbl><w:tr><w:tc>${control(p())}</w:tc></w:tr></w:tbl>${p()}`,
    ],
    [
      'a bookmark that ends in text that went',
      p(bookmarkStart, t('a'), del(1, gone('b') + bookmarkEnd), t('c')),
      p(bookmarkStart, t('a'), bookmarkEnd, t('c')),
      p(bookmarkStart, t('ab'), bookmarkEnd, t('c')),
    ],
    [
      'the beginning of a comment that goes on',
      p(commentStart, del(1, gone('a'))) + p(t('b'), commentEnd),
      p(commentStart) + p(t('b'), commentEnd),
      p(commentStart, t('a')) + p(t('b'), commentEnd),
    ],
    [
      'several ends in a row',
      p(t('first')) + p(mark('del'), del(1, gone('a'))) + p(mark('del'), del(2, gone('b'))) + p(t('c')),
      p(t('first')) + p(t('c')),
      p(t('first')) + p('<w:pPr></w:pPr>', t('a')) + p('<w:pPr></w:pPr>', t('b')) + p(t('c')),
    ],
    [
      'text that was moved',
      p(moved('From', 7, t('m')), t('a')) + p(t('b'), moved('To', 8, t('m'))),
      p(t('a')) + p(t('bm')),
      p(t('ma')) + p(t('b')),
    ],
    [
      'rows',
      `<w:tbl>${row('ins', 'x')}${plainRow}</w:tbl>${p()}`,
      `<w:tbl><w:tr><w:trPr></w:trPr><w:tc>${p(t('x'))}</w:tc></w:tr>${plainRow}</w:tbl>${p()}`,
      `<w:tbl>${plainRow}</w:tbl>${p()}`,
    ],
    [
      'whole tables',
      `<w:tbl>${row('del', 'x')}</w:tbl>${p()}`,
      p(),
      `<w:tbl><w:tr><w:trPr></w:trPr><w:tc>${p(t('x'))}</w:tc></w:tr></w:tbl>${p()}`,
    ],
    [
      'a table between the halves of a paragraph',
      `${p(mark('ins'), t('a'))}<w:tbl>${row('ins', 'x')}</w:tbl>${p(t('b'))}`,
      `${p('<w:pPr></w:pPr>', t('a'))}<w:tbl><w:tr><w:trPr></w:trPr><w:tc>${p(t('x'))}</w:tc></w:tr></w:tbl>${p(t('b'))}`,
      p('<w:pPr></w:pPr>', t('ab')),
    ],
    [
      'a control with its text',
      control(p(mark('ins'), ins(1, t('x')))) + p(t('a')),
      control(p('<w:pPr></w:pPr>', t('x'))) + p(t('a')),
      p(t('a')),
    ],
    [
      'a control around text that was there',
      `<w:customXmlInsRangeStart ${by(1)}/>${control(
        `<w:customXmlInsRangeEnd w:id="1"/>${p(t('x'))}<w:customXmlInsRangeStart ${by(2)}/>`,
      )}<w:customXmlInsRangeEnd w:id="2"/>${p()}`,
      control(p(t('x'))) + p(),
      p(t('x')) + p(),
    ],
    [
      'text in a box',
      p(
        `<w:r><w:pict><v:textbox><w:txbxContent>${p(ins(1, t('x')))}</w:txbxContent></v:textbox></w:pict></w:r>`,
      ),
      p(`<w:r><w:pict><v:textbox><w:txbxContent>${p(t('x'))}</w:txbxContent></v:textbox></w:pict></w:r>`),
      p(`<w:r><w:pict><v:textbox><w:txbxContent>${p()}</w:txbxContent></v:textbox></w:pict></w:r>`),
    ],
    [
      'what a row has of its own',
      `<w:tbl><w:tr><w:tblPrEx><w:jc w:val="end"/><w:tblPrExChange ${by(1)}><w:tblPrEx/></w:tblPrExChange></w:tblPrEx><w:tc>${p()}</w:tc></w:tr></w:tbl>${p()}`,
      `<w:tbl><w:tr><w:tblPrEx><w:jc w:val="end"/></w:tblPrEx><w:tc>${p()}</w:tc></w:tr></w:tbl>${p()}`,
      `<w:tbl><w:tr><w:tblPrEx></w:tblPrEx><w:tc>${p()}</w:tc></w:tr></w:tbl>${p()}`,
    ],
    [
      'a control in a line with the text around it',
      p(t('0'), del(1, gone('a')), control(del(2, gone('x')))) + p(control(ins(3, t('y'))), t('b')),
      p(t('0')) + p(control(t('y')), t('b')),
      p(t('0a'), control(t('x'))) + p(t('b')),
    ],
    [
      'numbers, and cells that were joined',
      `${p(`<w:pPr><w:numPr><w:numId w:val="1"/><w:ins ${by(1)}/></w:numPr></w:pPr>`)}<w:tbl><w:tr><w:tc><w:tcPr><w:cellMerge ${by(2)} w:vMerge="rest"/></w:tcPr>${p()}</w:tc></w:tr></w:tbl>${p()}`,
      `${p('<w:pPr><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr>')}<w:tbl><w:tr><w:tc><w:tcPr><w:vMerge w:val="restart"/></w:tcPr>${p()}</w:tc></w:tr></w:tbl>${p()}`,
      `${p('<w:pPr></w:pPr>')}<w:tbl><w:tr><w:tc><w:tcPr></w:tcPr>${p()}</w:tc></w:tr></w:tbl>${p()}`,
    ],
    ['links without text', p(link(ins(1, t('x'))), t('a')), p(link(t('x')), t('a')), p(t('a'))],
    [
      'text with its comment',
      p(
        t('a'),
        `<w:commentRangeStart w:id="9"/>`,
        del(1, gone('x')),
        `<w:commentRangeEnd w:id="9"/>`,
        comment,
      ),
      p(t('a')),
      p(t('a'), `<w:commentRangeStart w:id="9"/>`, t('x'), `<w:commentRangeEnd w:id="9"/>`, comment),
    ],
  ];
  for (const [name, body, accepted, rejected] of cases) {
    assert.equal(resolved(body, resolveAll('accept')), accepted, `accept ${name}`);
    assert.equal(resolved(body, resolveAll('reject')), rejected, `reject ${name}`);
  }
});

test('a control whose text alone was deleted asks for it again, and drawn outlines are no changes', () => {
  // The deletion covers the whole content of the control. Once it is accepted the control isn't
  // left empty but shows its prompt, directly behind the a.
  const control = `<w:sdt><w:sdtPr><w:text/></w:sdtPr><w:sdtContent><w:del ${by(1)}>${gone('x')}</w:del></w:sdtContent></w:sdt>`;
  // Drawings have an element called moveTo as well. Only its namespace tells it from text that was
  // moved, so a search by the bare name would report a change here.
  const outline =
    '<a:path xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:moveTo><a:pt x="0" y="0"/></a:moveTo></a:path>';
  const body = p(t('a'), control, `<w:r><w:drawing>${outline}</w:drawing></w:r>`);
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  session.run('Accept', resolveAll('accept'));
  assert.match(session.document.paragraphs[0]!.text, /^aClick or tap here/);
  assert.equal(hasChanges(session.document.model), false);
});

test('all changes of the document can be accepted from within a text box', () => {
  const inserted = p(`<w:ins ${by(1)}>${t('x')}</w:ins>`);
  const box = (around: string) =>
    `<${around}><w:pict><v:textbox xmlns:v="urn:schemas-microsoft-com:vml"><w:txbxContent>${inserted}</w:txbxContent></v:textbox></w:pict></${around}>`;
  // The box is stored twice, as the preferred form and as the fallback for programs that can't
  // read that one. Both copies hold the insertion and have to be resolved alike.
  const both = `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006">${box('mc:Choice')}${box('mc:Fallback')}</mc:AlternateContent>`;
  const session = new WordEditorSession(parseDocx(wordFile(p(`<w:r>${both}</w:r>`) + inserted)));
  // From here on the session edits the story of the box, while the change in the second paragraph
  // lies outside it.
  session.openStory({ part: 'word/document.xml', address: 'body/0/r/0/txbx/0' });
  session.run('Accept', resolveAll('accept'));
  // Looks at the whole part rather than the open story, so an insertion left in the fallback copy
  // or in the body would be found.
  assert.doesNotMatch(
    new TextDecoder().decode(session.document.package.bytes('word/document.xml')),
    /<w:ins/,
  );
});

test('a caret stands for its change, over all runs of it', () => {
  // Ann's first two insertions differ in id and look but touch each other, so they count as one
  // change from 0 to 2. The unchanged c separates them from d, which runs from 3 to 4.
  const body = p(
    `<w:ins ${by(1)}>${t('a')}</w:ins><w:ins ${by(2)}>${t('b', '<w:b/>')}</w:ins>`,
    t('c'),
    `<w:ins ${by(3)}>${t('d')}</w:ins>`,
  );
  // The caret stands between a and b. Rejecting there takes both runs and leaves d pending.
  assert.equal(
    resolved(body, resolveSelected('reject'), caretAt(0, 1)),
    p(t('c'), `<w:ins ${by(3)}>${t('d')}</w:ins>`),
  );
  // The empty paragraph in front gives the search a place to start outside the changes, and moves
  // them to paragraph 1.
  const { document } = new WordEditorSession(parseDocx(wordFile(p() + body)));
  const at = (from: number, to: number) => ({
    anchor: { paragraph: 1, offset: from },
    focus: { paragraph: 1, offset: to },
  });
  assert.deepEqual(nextChange(document, caretAt(0, 0), 1), at(0, 2));
  assert.deepEqual(nextChange(document, at(0, 2), 1), at(3, 4));
  // Going back from the start of the document wraps round to its last change.
  assert.deepEqual(nextChange(document, caretAt(0, 0), -1), at(3, 4));
});

test('changes of other reviewers than the chosen ones stay, and are passed over', () => {
  const ins = (id: number, author: string, text: string) => `<w:ins ${by(id, author)}>${t(text)}</w:ins>`;
  // The end of the second paragraph is Ben's too. Rejecting his changes joins that empty paragraph
  // with the one behind it, so two paragraphs remain out of three.
  const ended = `<w:pPr><w:rPr><w:ins ${by(5, 'Ben')}/></w:rPr></w:pPr>`;
  const body = p(ins(1, 'Ann', 'a'), t('b'), ins(2, 'Ben', 'c')) + p(ended) + p();
  assert.equal(resolved(body, resolveAll('reject', ['Ben'])), p(ins(1, 'Ann', 'a'), t('b')) + p());
  const { document } = new WordEditorSession(parseDocx(wordFile(body)));
  let selection: WordSelection = caretAt(0, 0);
  // The numbers are directions, and this by hides the helper of the same name. Each step starts
  // from the selection that the one before it found, so the order of the list matters. Ann's
  // insertion at offset 0 never turns up.
  const places = [1, 1, 1, -1].map(by => {
    selection = nextChange(document, selection, by as 1 | -1, ['Ben'])!;
    return [selection.anchor.paragraph, selection.anchor.offset];
  });
  // A paragraph's end is a change too; behind the last one comes the first.
  assert.deepEqual(places, [
    [0, 2],
    [1, 0],
    [0, 2],
    [1, 0],
  ]);
});

test('whoever decides about a row that one person put in and another one deleted decides for all its cells', () => {
  // Ann inserted the row and the text in both cells; ended adds what happened to the row
  // afterwards and cell does the same for the text. With '' and t it gives the row as it was
  // before Ben.
  const row = (ended: string, cell: (text: string) => string) =>
    `<w:tbl><w:tr><w:trPr><w:ins ${by(1)}/>${ended}</w:trPr>${['a', 'b'].map(each => `<w:tc>${p(`<w:ins ${by(2)}>${cell(each)}</w:ins>`)}</w:tc>`).join('')}</w:tr></w:tbl>`;
  const deletion = `${by(3, 'Ben')}`;
  const body = row(`<w:del ${deletion}/>`, each => `<w:del ${deletion}>${gone(each)}</w:del>`) + p(t('c'));
  // The row and its two cells carry three deletions, yet they are listed as one change.
  assert.equal(listedChanges(new WordEditorSession(parseDocx(wordFile(body))).document).length, 1);
  // Rejecting Ben's deletion gives the words back but leaves Ann's insertion to be decided.
  // Accepting it removes the row, and with it the table, because it was the only one.
  assert.equal(resolved(body, resolveSelected('reject', ['Ben'])), row('', t) + p(t('c')));
  assert.equal(resolved(body, resolveSelected('accept', ['Ben'])), p(t('c')));
});

test('equations that changed and paragraphs that are set in another way are changes like others', () => {
  // The paragraph is now aligned to the end and had no setting of its own before.
  const setting = (id: number) =>
    `<w:pPr><w:jc w:val="end"/><w:pPrChange ${by(id)}><w:pPr/></w:pPrChange></w:pPr>`;
  const equation = (content: string) => `<m:oMath ${mathNamespace}>${content}</m:oMath>`;
  const body =
    p(setting(1), t('ab')) +
    p(t('c'), equation(`<m:r><w:ins ${by(2)}><m:t>x</m:t></w:ins></m:r>`)) +
    p(setting(3));
  const { document } = new WordEditorSession(parseDocx(wordFile(body)));
  let selection: WordSelection = caretAt(0, 0);
  // Four steps for three changes, so the last one wraps round to the first.
  const places = [1, 1, 1, 1].map(by => {
    selection = nextChange(document, selection, by as 1)!;
    const { anchor, focus } = selection;
    return [anchor.paragraph, anchor.offset, focus.paragraph, focus.offset].join(' ');
  });
  // A changed paragraph setting is selected as the paragraph's end, from behind ab to the start of
  // the next paragraph. The last paragraph has nothing behind it, so its change is a mere caret at
  // 2 0. The equation's change lies behind the c, from 1 to 2.
  assert.deepEqual(places, ['0 2 1 0', '1 1 1 2', '2 0 2 0', '0 2 1 0']);
  const at = (paragraph: number, offset: number) => ({ paragraph, offset });
  const accept = (anchor: [number, number], focus: [number, number]) =>
    resolved(body, resolveSelected('accept'), { anchor: at(...anchor), focus: at(...focus) });
  const set = '<w:pPr><w:jc w:val="end"/></w:pPr>';
  // The expected text is the body with a single replacement, which proves that the two other
  // changes stay untouched.
  assert.equal(accept([0, 2], [1, 0]), body.replace(setting(1), set));
  assert.equal(accept([1, 1], [1, 2]), body.replace(/<w:ins [^>]*>(<m:t>x<.m:t>)<.w:ins>/, '$1'));
  assert.equal(accept([2, 0], [2, 0]), body.replace(setting(3), set));
});

test('a new clause goes with the end of its paragraph, wherever somebody pressed Enter', () => {
  const came = (text: string) => `<w:ins ${by(1)}>${t(text)}</w:ins>`;
  // Pressing Enter behind a marks the end of a as new and leaves the new words in a paragraph with
  // the old end. Pressing it in front of b marks the end of the new paragraph itself. Both look
  // the same to a reader and must be rejected alike.
  const behind = p(mark('ins'), t('a')) + p(came('new')) + p(t('b'));
  const before = p(t('a')) + p(mark('ins'), came('new')) + p(t('b'));
  const whole = { anchor: caretAt(1, 0).anchor, focus: caretAt(1, 3).anchor };
  for (const body of [behind, before])
    for (const selection of [caretAt(1, 1), whole]) {
      const left = resolved(body, resolveSelected('reject'), selection);
      // Depending on where the new end was, an empty w:pPr may remain in one paragraph or another.
      // It is cut out because only the paragraphs and their words count here.
      assert.equal(left.replace(/<w:pPr>.*?<\/w:pPr>/g, ''), p(t('a')) + p(t('b')), body);
    }
  // The same the other way round: accepting deleted words takes the deleted end along, so no empty
  // paragraph is left between a and b.
  const went = p(t('a')) + p(mark('del'), `<w:del ${by(1)}>${gone('x')}</w:del>`) + p(t('b'));
  assert.equal(resolved(went, resolveSelected('accept'), caretAt(1, 1)), p(t('a')) + p(t('b')));
});

test('a deleted clause takes along its bookmark, and words that somebody else had replaced in it', () => {
  const del = (author: string, content: string) => `<w:del ${by(1, author)}>${content}</w:del>`;
  const ended = `<w:pPr><w:rPr><w:del ${by(5, 'Ben')}/></w:rPr></w:pPr>`;
  // Ben deleted the whole paragraph, including Provider, which Ann had put in for Supplier. Her
  // own deletion lies in the middle of his.
  const clause = [
    del('Ben', `<w:bookmarkStart w:id="9" w:name="b"/>${gone('The ')}`),
    del('Ann', gone('Supplier')),
    `<w:ins ${by(2, 'Ann')}>${del('Ben', gone('Provider'))}</w:ins>`,
    del('Ben', `${gone(' pays.')}<w:bookmarkEnd w:id="9"/>`),
  ];
  const body = p(ended, ...clause) + p(t('next'));
  // Accepting only Ben's changes has to give the same as accepting everybody's. With his paragraph
  // gone, nothing remains in which Ann's deletion could be judged, and the bookmark around the
  // words goes as well.
  for (const reviewers of [['Ben'], undefined])
    assert.equal(resolved(body, resolveAll('accept', reviewers)), p(t('next')));
  // Somebody deleted only the end: what others did to the words before it is still to be judged.
  const words = del('Ann', gone('old'));
  assert.equal(
    resolved(p(ended, words) + p(t('next')), resolveAll('accept', ['Ben'])).replace(/<w:pPr>.*?<.w:pPr>/, ''),
    p(words, t('next')),
  );
});

test('controls and tables between deleted words go with them', () => {
  const control = (content: string) => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  const table = `<w:tbl><w:tblGrid/><w:tr><w:tc>${p(t('x'))}</w:tc></w:tr></w:tbl>`;
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  for (const between of [
    control(p(t('x')) + p(t('y'))),
    control(table),
    control(p(t('x')) + control(table)),
  ]) {
    const session = new WordEditorSession(parseDocx(wordFile(p(t('ab')) + between + p(t('cd')))));
    const before = session.document.paragraphs.map(({ text }) => text);
    // Selects from behind a in the first paragraph to behind c in the last, however many
    // paragraphs the control or table in between adds. Only a and d lie outside.
    session.select({ anchor: caretAt(0, 1).anchor, focus: { paragraph: before.length - 1, offset: 1 } });
    session.run('Delete', replaceSelection(''), { track });
    const texts = (action: 'accept' | 'reject') => {
      session.run('Review', resolveAll(action));
      return session.document.paragraphs.map(({ text }) => text);
    };
    assert.deepEqual(texts('accept'), ['ad']);
    // Takes back the acceptance alone, so the rejection starts from the same tracked deletion and
    // not from a document without changes.
    session.undo();
    assert.deepEqual(texts('reject'), before);
  }
});

test('each change in an equation is one of its own, and is resolved alone', () => {
  const signed = (name: string, author: string, text: string) =>
    `<w:${name} w:id="1" w:author="${author}"><m:r><m:t>${text}</m:t></m:r></w:${name}>`;
  const plain = '<m:r><m:t>=</m:t></m:r>';
  // Both x and y are Ann's and touch, so they are listed as one insertion. The plain equals sign
  // parts them from z, and the other author and kind part z from w. Since the ids are all 1, they
  // can't be what tells the changes apart.
  const parts = [
    signed('ins', 'Ann', 'x'),
    signed('ins', 'Ann', 'y'),
    plain,
    signed('ins', 'Ann', 'z'),
    signed('del', 'Bob', 'w'),
  ];
  const body = p(t('c'), `<m:oMath ${mathNamespace}>${parts.join('')}</m:oMath>`);
  const listed = listedChanges(new WordEditorSession(parseDocx(wordFile(body))).document);
  assert.deepEqual(
    listed.map(({ kind, author, text }) => `${kind} ${author} ${text}`),
    ['insertion Ann xy', 'insertion Ann z', 'deletion Bob w'],
  );
  // The list supplies inside beside the selection, and both are handed on, so that only Bob's
  // deletion within the equation is accepted.
  const { selection, inside } = listed[2]!;
  const left = resolved(body, resolveSelected('accept', undefined, inside), selection);
  assert.equal(left, body.replace(parts[4]!, ''));
});

test('a look that is taken back while changes are tracked is no change', () => {
  const session = new WordEditorSession(parseDocx(wordFile(p(t('abc')))));
  // Both rounds work on the same session: bold on gives one change, and bold off restores the old
  // look, so the change has to vanish instead of being listed as a second one.
  const left = [true, false].map(bold => {
    runRecord(session, { op: 'format_text', paragraph: 0, bold }, { track });
    return listedChanges(session.document).length;
  });
  assert.deepEqual(left, [1, 0]);
});

test('paragraphs that somebody wrote behind another one are accepted and rejected each with one end', () => {
  const ins = (text: string) => `<w:ins ${by(1)}>${t(text)}</w:ins>`;
  // Ann wrote two paragraphs behind old. The ends of old and one are new, while two sits before
  // the end that old had at first. There are thus two new texts and two new ends, but no new end
  // lies in the paragraph of two.
  const body = p(mark('ins'), t('old')) + p(mark('ins'), ins('one')) + p(ins('two')) + p(t('next'));
  // The answer for one, the answer for two, and the texts that must remain.
  const cases: ['accept' | 'reject', 'accept' | 'reject', string][] = [
    ['accept', 'reject', 'old|one|next'],
    ['reject', 'accept', 'old|two|next'],
    ['reject', 'reject', 'old|next'],
    ['accept', 'accept', 'old|one|two|next'],
  ];
  // Each pair of answers is given in both orders, because resolving one paragraph must not use up
  // the end that the other one needs.
  for (const [one, two, expected] of cases)
    for (const order of [
      [['one', one] as const, ['two', two] as const],
      [['two', two] as const, ['one', one] as const],
    ]) {
      const session = new WordEditorSession(parseDocx(wordFile(body)));
      for (const [text, action] of order) {
        // Listed anew for each answer, as the first resolution moves the places of what is left.
        const listed = listedChanges(session.document);
        session.select(listed.find(change => change.text === text)!.selection);
        session.run('', resolveSelected(action));
      }
      assert.equal(session.document.paragraphs.map(({ text }) => text).join('|'), expected);
      // No new end may be left over once both texts are decided.
      assert.ok(!hasChanges(session.document.model), expected);
    }
});

test('a new end is listed beside other changes of its paragraph', () => {
  const changed = `<w:ins ${by(1)}>${t('a')}</w:ins>`;
  const session = new WordEditorSession(parseDocx(wordFile(p(mark('ins'), changed, t('b')) + p(t('c')))));
  // The new end has no words of its own, so it is listed with an empty text behind the insertion
  // of a.
  assert.deepEqual(
    listedChanges(session.document).map(({ text }) => text),
    ['a', ''],
  );
});

test('whoever types on after changes were resolved does so at the same words', () => {
  const del = (text: string) => `<w:del ${by(1)}>${gone(text)}</w:del>`;
  const ins = (text: string) => `<w:ins ${by(2)}>${t(text)}</w:ins>`;
  // Name, body, paragraph and offset of the caret, then the result of accepting and of rejecting,
  // with | for the caret and / between paragraphs. Behind a long tale the caret is at 11;
  // accepting removes the five letters of long and its space, which gives 6. A caret at 4 lies
  // within the deleted word and falls back to 2, where the word began. In the last case three
  // paragraphs become one, so the paragraph number has to change as well.
  const cases: [string, string, number, number, string, string][] = [
    ['behind deleted words', p(t('a '), del('long '), t('tale')), 0, 11, 'a tale|', 'a long tale|'],
    ['in deleted words', p(t('a '), del('long '), t('tale')), 0, 4, 'a |tale', 'a lo|ng tale'],
    ['behind new words', p(ins('a '), t('tale')), 0, 6, 'a tale|', 'tale|'],
    [
      'where a paragraph joins the ones before',
      p(t('a '), del('b'), mark('del')) + p(mark('del'), del('c')) + p(del('d'), ins('tale')) + p(t('e')),
      2,
      5,
      'a tale|/e',
      'a b/c/d|/e',
    ],
  ];
  for (const [what, body, paragraph, offset, accepted, rejected] of cases)
    for (const [action, expected] of [
      ['accept', accepted],
      ['reject', rejected],
    ] as const) {
      const session = new WordEditorSession(parseDocx(wordFile(body)));
      session.select(caretAt(paragraph, offset));
      session.run('Review', resolveAll(action));
      const { focus } = session.selection;
      // Writes the caret into the text it stands in, so that a single string checks words,
      // paragraph and offset.
      const texts = session.document.paragraphs.map(({ text }, at) =>
        at === focus.paragraph ? `${text.slice(0, focus.offset)}|${text.slice(focus.offset)}` : text,
      );
      assert.equal(texts.join('/'), expected, `${what}: ${action}`);
    }
});

test('whoever takes back a new line behind a heading has the heading that was there', () => {
  const heading = '<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>';
  // Puts the style in front of each text. A paragraph that isn't a heading begins with a space
  // only, so losing or gaining the style shows in the comparison.
  const lookOf = (session: WordEditorSession) =>
    session.document.paragraphs.map(({ text, node }) => `${/Heading1/.exec(serialize(node)) ?? ''} ${text}`);
  const session = new WordEditorSession(parseDocx(wordFile(p(heading, t('Title')) + p(t('Text')))));
  const before = lookOf(session);
  session.select(caretAt(0, 5));
  session.run('', newParagraph, { track });
  // Deletes back to the end of Title, which takes away the new paragraph end just made. The
  // heading must not pick up the settings of the line that vanished.
  session.run('', deleteTo({ paragraph: 0, offset: 5 }), { track });
  assert.deepEqual(lookOf(session), before);
  // Text that runs on into a new heading is none once that is rejected.
  session.select(caretAt(1, 0));
  session.run('', replaceSelection('New\n'), { track });
  runRecord(session, { op: 'apply_style', paragraph: 1, style: 'Heading1' }, { track });
  session.select(caretAt(2, 0));
  // Joins Text to the new heading in front of it, so for now it shows as a heading too, as
  // NewText. Rejecting everything has to part it from New and give it back its plain look.
  session.run('', deleteTo({ paragraph: 1, offset: 3 }), { track });
  assert.deepEqual(lookOf(session), ['Heading1 Title', 'Heading1 NewText']);
  session.run('', resolveAll('reject'));
  assert.deepEqual(lookOf(session), before);
  // The same where that text is deleted with the end before it.
  session.select(caretAt(1, 0));
  const headings = wordFile(p(heading, t('New')).repeat(2));
  session.run('', pasteDocument(new OfficePackage(headings)), { track });
  // Starts behind the first letter of the pasted heading in paragraph 1 and reaches into paragraph
  // 2, so a tracked deletion crosses a paragraph end that is itself new.
  session.select({ anchor: { paragraph: 1, offset: 1 }, focus: { paragraph: 2, offset: 7 } });
  session.run('', replaceSelection(''), { track });
  session.run('', resolveAll('reject'));
  assert.deepEqual(lookOf(session), before);
});

test('text that a new table parted is one paragraph again, whichever of the two changes is rejected first', () => {
  // Index 0 keeps rejecting the first listed change and -1 the last, which gives both orders.
  for (const at of [0, -1]) {
    const session = new WordEditorSession(parseDocx(wordFile(p(t('one two')))));
    // Offset 4 lies between the space and two, so the table splits the paragraph into two halves
    // that later have to join.
    session.select(caretAt(0, 4));
    runRecord(session, { op: 'insert_empty_table', rows: 2, columns: 1 }, { track: { author: 'Ann' } });
    // Ends when the list is empty and at gives undefined. The list is read again after each
    // rejection, because the rest may have moved.
    for (let change = listedChanges(session.document).at(at); change; ) {
      session.select(change.selection);
      session.run('Reject', resolveSelected('reject'));
      change = listedChanges(session.document).at(at);
    }
    assert.deepEqual(
      session.document.paragraphs.map(({ text }) => text),
      ['one two'],
    );
  }
});

test('links, controls and names that an edit went through are whole again once it is rejected', () => {
  // The first paragraph reads onetwothree with the bookmark over 3 to 6. In the second, the link
  // covers 0 to 4 and the control 4 to 9. The selections below are chosen to cut through these.
  const name = `<w:bookmarkStart w:id="5" w:name="here"/>${t('two')}<w:bookmarkEnd w:id="5"/>`;
  const link = `<w:hyperlink w:anchor="here">${t('link')}</w:hyperlink>`;
  const control = `<w:sdt><w:sdtPr><w:id w:val="-77"/><w:text/></w:sdtPr><w:sdtContent>${t('field')}</w:sdtContent></w:sdt>`;
  const file = wordFile(p(t('one'), name, t('three')) + p(link, control) + p(t('end')));
  const cases: readonly (readonly [WordSelection, (session: WordEditorSession) => void])[] = [
    [caretAt(1, 6), session => session.run('', replaceSelection('new\nlines\nthere'), { track })],
    [caretAt(1, 2), session => session.run('', newParagraph, { track })],
    [
      { anchor: { paragraph: 0, offset: 5 }, focus: { paragraph: 1, offset: 2 } },
      session => {
        // The copy has to be made before the next line deletes the selection it reads from. The
        // selection runs from inside the bookmark to inside the link, so the move splits both.
        const moved = pasteDocument(new OfficePackage(copiedDocument(session.document, session.selection)));
        session.run('', replaceSelection(''), { track, moves: 'from', joins: 'drag' });
        session.run('', moved, { track, on: caretAt(0, 0), joins: 'drag', moves: 'here' });
      },
    ],
    [
      { anchor: { paragraph: 0, offset: 1 }, focus: { paragraph: 0, offset: 10 } },
      session => runRecord(session, { op: 'set_phonetic_guide', text: 'tu' }, { track }),
    ],
  ];
  const stored = ({ document }: WordEditorSession) => document.paragraphs.map(({ node }) => serialize(node));
  const before = stored(new WordEditorSession(parseDocx(file)));
  for (const [selection, edit] of cases) {
    const session = new WordEditorSession(parseDocx(file));
    session.select(selection);
    edit(session);
    // Makes sure the edit did something; otherwise the comparison after the rejection would prove
    // nothing.
    assert.notDeepEqual(stored(session), before);
    session.run('', resolveAll('reject'));
    // Rejecting may leave an empty w:pPr where there was none. It has no effect on the paragraph,
    // so it is dropped before comparing.
    const after = stored(session).map(each => each.replace(/<w:pPr><\/w:pPr>|<w:pPr\/>/, ''));
    assert.deepEqual(after, before);
  }
});

test('names come back to text that was moved, whatever was changed in it since', () => {
  const named = (id: number, text: string) =>
    `<w:bookmarkStart w:id="${id}" w:name="name${id}"/>${t(text)}<w:bookmarkEnd w:id="${id}"/>`;
  const file = wordFile(
    p(t('start')) + p(named(1, 'Water analysis')) + p(named(2, 'More'), t(' text')) + p(t('end')),
  );
  /** Each paragraph with its names in brackets. */
  const texts = ({ document }: WordEditorSession) =>
    document.paragraphs.map(({ node }) =>
      serialize(node)
        .replace(/<w:bookmarkStart[^>]*w:name="name(\d)"\/>/g, '[$1 ')
        .replace(/<w:bookmarkEnd[^>]*>/g, ']')
        .replace(/<[^>]*>/g, ''),
    );
  // From and to which letter of the first moved line, or of the next one, new text is written.
  const edits = [
    [0, 0, 0, 'New '],
    [0, 14, 14, ' here'],
    [0, 0, 6, ''],
    [1, 7, 7, '\n'],
  ] as const;
  // The lines are dropped either in front of start or behind its first two letters, where the
  // paragraph they land in is split.
  for (const at of [0, 2])
    for (const [paragraph, from, to, text] of edits) {
      const session = new WordEditorSession(parseDocx(file));
      // Reaches to the beginning of the last paragraph, so both named lines are moved together
      // with their ends.
      session.select({ anchor: { paragraph: 1, offset: 0 }, focus: { paragraph: 3, offset: 0 } });
      const moved = pasteDocument(new OfficePackage(copiedDocument(session.document, session.selection)));
      session.run('', replaceSelection(''), { track, moves: 'from', joins: 'drag' });
      session.run('', moved, { track, on: caretAt(0, at), joins: 'drag', moves: 'here' });
      // The first moved line follows what was before the drop point, so its offsets shift by at:
      // the end of Water analysis is 14 when dropped at 0 and 16 when dropped at 2. The next line
      // starts a paragraph of its own and needs no shift.
      const [anchor, focus] = [from, to].map(offset => ({
        paragraph,
        offset: offset + (paragraph === 0 ? at : 0),
      }));
      session.select({ anchor: anchor!, focus: focus! });
      session.run('', replaceSelection(text), { track });
      session.run('', resolveAll('reject'));
      // Names must be back around the same words at the old place, and nothing of the later edit
      // may remain, whether it added, removed or split text.
      assert.deepEqual(
        texts(session),
        ['start', '[1 Water analysis]', '[2 More] text', 'end'],
        `${at}: ${JSON.stringify(text)}`,
      );
    }
});

test('rejected lines leave no look behind in the paragraphs beside them', () => {
  const file = wordFile(p(t('plain text')) + p(t('bold text', '<w:b/>')) + p(t('end')) + p());
  // Compares texts together with the elements of the paragraph settings, so a list or caption
  // style left on a neighbour is noticed although the words are right.
  const before = settings(new WordEditorSession(parseDocx(file)));
  const edits: readonly (readonly [WordSelection, (session: WordEditorSession) => void])[] = [
    [caretAt(3, 0), session => runRecord(session, { op: 'insert_caption', label: 'Figure' }, { track })],
    [
      caretAt(3, 0),
      session => {
        // Another author types first, so the list item is added next to a change that isn't Ann's,
        // and rejecting has to undo both.
        session.run('', replaceSelection('new'), { track: { author: 'Bob' } });
        runRecord(session, { op: 'insert_markdown', after: 3, markdown: '- item' }, { track });
      },
    ],
    [
      { anchor: { paragraph: 0, offset: 3 }, focus: { paragraph: 1, offset: 3 } },
      session => session.run('', newParagraph, { track }),
    ],
  ];
  for (const [selection, edit] of edits) {
    const session = new WordEditorSession(parseDocx(file));
    session.select(selection);
    edit(session);
    assert.notDeepEqual(settings(session), before);
    session.run('', resolveAll('reject'));
    assert.deepEqual(settings(session), before);
  }
});

test('paragraphs and a table that came together go without a trace, in whatever order each is rejected', () => {
  // The insertion goes behind paragraph 0, which here lies in a table cell, so the new table ends
  // up inside another one. The other body has that paragraph directly in the text.
  const cell = `<w:tbl><w:tr><w:tc>${p(t('one'))}</w:tc></w:tr></w:tbl>${p()}`;
  const edit = { op: 'insert_markdown', after: 0, markdown: '# Title\nmore\n| a |\n|---|' } as const;
  for (const body of [cell, p(t('one')) + p() + p(t('two'))])
    for (const at of [0, -1]) {
      const session = new WordEditorSession(parseDocx(wordFile(body)));
      const before = settings(session);
      runRecord(session, edit, { track });
      let steps = 0;
      // The limit of nine steps keeps a change that can't be removed from looping for ever; the
      // comparison behind the loop then fails instead.
      for (let change = listedChanges(session.document).at(at); change && steps < 9; steps++) {
        session.select(change.selection);
        session.run('Reject', resolveSelected('reject', [change.author]));
        change = listedChanges(session.document).at(at);
      }
      assert.deepEqual(settings(session), before);
    }
});

test('letters of an equation are as bold and slanted as before once their new look is rejected', () => {
  // No style, upright and bold. A letter of an equation without m:sty is slanted by default, so
  // the look asked for differs from the present one in all three: bold and upright, bold and
  // slanted, then slanted only.
  for (const style of ['', '<m:rPr><m:sty m:val="p"/></m:rPr>', '<m:rPr><m:sty m:val="b"/></m:rPr>']) {
    const equation = `<m:oMath ${mathNamespace}><m:r>${style}<m:t>x</m:t></m:r></m:oMath>`;
    const session = new WordEditorSession(parseDocx(wordFile(p(equation))));
    const look = {
      op: 'format_text',
      paragraph: 0,
      bold: !style.includes('"b"'),
      italic: style !== '',
    } as const;
    // Gives undefined where the equation has no m:sty. For the first style that is the state to
    // return to, so a leftover element would fail even if it named the default.
    const styles = () => /<m:sty [^>]*>/.exec(serialize(session.document.body))?.[0];
    const before = styles();
    runRecord(session, look, { track });
    assert.notEqual(styles(), before);
    session.run('', resolveAll('reject'));
    assert.equal(styles(), before);
  }
});
