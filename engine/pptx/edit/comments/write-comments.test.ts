/*
 * Runs batches of comment operations on a presentation of one slide in memory and checks the
 * stored markup as well as what the reader makes of it. The helper `edited` applies the operations
 * to a builder and returns that builder along with its comment parts, the slide's XML and the
 * parsed comments. A builder passed on to a second call carries its changes with it; without one
 * each call starts from a fresh builder. The last test also calls the completion of authors
 * directly, between two looks at the same part.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { completeCommentAuthors } from '#pptx/saving/comment-authors.ts';
import { getPartXml, setPartXml } from '#pptx/stored/package/part-map.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';

/**
 * The tests lean on details of this markup: `lang="de"` has to turn up in a new comment, id 2 is
 * what `shapeId` names, and the exact text `name="T"/>` is replaced further down.
 */
const shape =
  '<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:rPr lang="de"/><a:t>a</a:t></a:r></a:p></p:txBody></p:sp>';
const at = { slideIndex: 0 };
const author = { name: 'Ann Bo' };
const [one, two] = ['{00000001-0000-0000-0000-000000000000}', '{00000002-0000-0000-0000-000000000000}'];
const add = (id: string, text: string): DeckOperation => ({
  type: 'comment.add',
  ...at,
  id,
  text,
  author,
  created: '2026-01-02T03:04:05.000',
  place: { left: 10, top: 20 },
});

/**
 * A given builder wins over `file`, which is then used for nothing; that is why a caller can pass
 * `undefined` for the file.
 */
function edited(
  operations: readonly DeckOperation[],
  file = slideFile([shape]),
  builder = PptxBuilder.fromBuffer(file),
) {
  runBatch(builder, operations);
  const names = [...builder.parts.keys()].filter(name => /comment|author/i.test(name));
  const list = names.find(name => name.includes('modernComment'));
  // A slide without comments counts as an empty array, so `[[]]` means one slide with none.
  return {
    names,
    builder,
    list: (list && getPartXml(builder.parts, list)) ?? '',
    slide: getPartXml(builder.parts, builder.getSlidePartPaths()[0]!)!,
    slides: parsePptx(builder.parts).slides.map(({ comments = [] }) => comments),
  };
}

test('a discussion is answered and finished while the one beside it stays byte for byte', () => {
  // The text covers both kinds of break: `\n` starts a second paragraph, whose line `\va` splits
  // into an empty piece and `a`, giving a break followed by one run.
  const before = edited([add(one, 'Why?\n\va'), add(two, 'other')]);
  // Finds the comment by its opening tag, so it needs `id` to be the first attribute, as
  // `addComment` writes it.
  const other = /<p188:cm id="\{00000002.*?<\/p188:cm>/s;
  const further: readonly DeckOperation[] = [
    { type: 'comment.answer', ...at, commentId: one, text: 'so', author: { name: 'Cy' } },
    { type: 'comment.edit', ...at, commentId: one, text: 'Why not?' },
    { type: 'comment.resolve', ...at, commentId: one, resolved: true },
    { type: 'comment.move', ...at, commentId: one, place: { left: 30, top: 40 } },
  ];
  const after = edited(further, undefined, before.builder);
  assert.equal(other.exec(after.list)![0], other.exec(before.list)![0]);
  assert.match(before.list, /lang="de"/);
  const [comment] = after.slides[0]!;
  assert.deepEqual(
    [comment!.text, comment!.resolved, comment!.left, comment!.author, comment!.replies[0]!.author?.name],
    ['Why not?', true, 30, { name: 'Ann Bo', initials: 'AB' }, 'Cy'],
  );
});

test('with its last discussion a slide forgets that it had any', () => {
  // The answer goes first, and its emptied list with it; the second deletion names no comment and
  // so takes all that are left.
  const { names, slide, slides } = edited([
    { ...add(one, 'x'), shapeId: '2' } as DeckOperation,
    { type: 'comment.answer', ...at, commentId: one, id: two, text: 'y', author },
    { type: 'comment.delete', ...at, commentId: one, replyId: two },
    { type: 'comment.delete', ...at },
  ]);
  assert.deepEqual([names.filter(name => name.includes('modern')), slides], [[], [[]]]);
  // The extension list was made only to name the comment part, so it has to go once it is empty.
  assert.doesNotMatch(slide, /extLst/);
  assert.throws(
    () => edited([{ type: 'comment.resolve', ...at, commentId: one, resolved: true }]),
    /no longer/,
  );
});

test('shapes and comments of a copied slide have ids of their own, by which they still find each other', () => {
  const extension =
    '<a:extLst><a:ext uri="x"><a16:creationId xmlns:a16="a16" id="{0000000A-0000-0000-0000-000000000000}"/></a:ext></a:extLst>';
  const marked = shape.replace('name="T"/>', `name="T">${extension}</p:cNvPr>`);
  const { slides, builder } = edited(
    [{ ...add(one, 'x'), shapeId: '2' } as DeckOperation, { type: 'deck.duplicateSlide', ...at }],
    slideFile([marked]),
  );
  assert.equal(slides[1]![0]!.text, 'x');
  assert.notEqual(slides[1]![0]!.id, one);
  const [first, second] = builder.getSlidePartPaths().map(slide => {
    const [, id] = /creationId [^>]*id="([^"]+)/.exec(getPartXml(builder.parts, slide)!)!;
    return id!;
  });
  assert.notEqual(first, second);
  // Each slide has a list of its own; both sides are sorted because the order of the parts need
  // not be that of the slides.
  const lists = [...builder.parts.keys()].filter(name => name.includes('modernComment'));
  const named = lists.map(list => /creationId="([^"]+)/.exec(getPartXml(builder.parts, list)!)![1]);
  assert.deepEqual(named.sort(), [first, second].sort());
});

test('answers of the older kind follow what they answer, in the time of Greenwich', () => {
  // The time is local and the bias is in minutes: 10:00 with -60 is read as 09:00 UTC.
  const cm = (idx: number, dt: string, parent = '') =>
    `<p:cm authorId="0" dt="2026-01-02T${dt}" idx="${idx}"><p:pos x="8" y="16"/><p:text>t${idx}</p:text><p:extLst><p:ext uri="x"><p15:threadingInfo xmlns:p15="p15" timeZoneBias="-60">${parent}</p15:threadingInfo></p:ext></p:extLst></p:cm>`;
  const answer = '<p15:parentCm authorId="0" idx="1"/>';
  // The answers are stored out of order, as 3, 1, 2, so the expected `t2`, `t3` shows that they
  // are sorted.
  const file = slideFile([shape], {
    'ppt/slides/_rels/slide1.xml.rels': relationships({
      rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      rId2: ['comments', '../comments/comment1.xml'],
    }),
    'ppt/comments/comment1.xml': `<p:cmLst xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main">${cm(3, '12:00:00', answer)}${cm(1, '10:00:00')}${cm(2, '11:00:00', answer)}</p:cmLst>`,
  });
  const [[thread, none]] = edited([], file).slides as [
    [{ created?: string; replies: { text: string }[] }, unknown],
  ];
  assert.equal(none, undefined);
  assert.equal(thread.created, '2026-01-02T09:00:00.000');
  assert.deepEqual(
    thread.replies.map(each => each.text),
    ['t2', 't3'],
  );
  // The first change makes them comments of the present kind; a window may go on naming them as it read them.
  const { slides, names } = edited(
    [
      { type: 'comment.answer', ...at, commentId: '0:1', text: 'new', author },
      { type: 'comment.delete', ...at, commentId: '0:1', replyId: '0:3' },
    ],
    file,
  );
  const now = slides[0]![0]!;
  // `0:3` is gone, `t2` was taken over and `new` was added; time and place are the same as before
  // the change of kind.
  assert.deepEqual(
    [now.created, now.left, now.legacy, ...now.replies.map(each => each.text)],
    [thread.created, 1, undefined, 't2', 'new'],
  );
  assert.equal(names.includes('/ppt/comments/comment1.xml'), false);
  assert.deepEqual(edited([{ type: 'comment.delete', ...at }], file).slides, [[]]);
});

test('people who are named without an account are known by their name in saved files', () => {
  const { builder } = edited([add(one, 'x')]);
  const list = '/ppt/authors.xml';
  const whole = getPartXml(builder.parts, list)!;
  completeCommentAuthors(builder);
  assert.equal(getPartXml(builder.parts, list), whole);
  // Without these two attributes the completion has to restore the very same text; the call before
  // it showed that a whole list is left alone.
  setPartXml(builder.parts, list, whole.replace(/ (?:userId|providerId)="[^"]*"/g, ''));
  completeCommentAuthors(builder);
  assert.equal(getPartXml(builder.parts, list), whole);
});
