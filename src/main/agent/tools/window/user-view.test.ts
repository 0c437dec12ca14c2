import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SeenDocument } from '#shared/agent/user-view.ts';
import { describeUserView } from './user-view-tool.ts';
import { UserViews } from './user-views.ts';

const sheet: SeenDocument = {
  name: 'b.xlsx',
  filePath: '/project/sub/b.xlsx',
  kind: 'xlsx',
  focused: false,
  dirty: true,
  position: {
    kind: 'xlsx',
    sheet: 'Q1',
    activeCell: 'B2',
    selection: ['B2:C3'],
    selectedObjects: [],
    visible: 'A1:H20',
  },
};
const letter: SeenDocument = {
  name: 'Document 1',
  filePath: null,
  kind: 'docx',
  focused: true,
  dirty: false,
  position: {
    kind: 'docx',
    page: 2,
    pageCount: 9,
    paragraph: 5,
    selection: { first: 3, last: 5 },
    selectedText: 'two\nwords',
  },
};
/**
 * Lies outside of /project, so its place must be missing there, though its path is told. With
 * /elsewhere as the root the same document shows everything.
 */
const deck: SeenDocument = {
  name: 'c.pptx',
  filePath: '/elsewhere/c.pptx',
  kind: 'pptx',
  focused: false,
  dirty: false,
  position: {
    kind: 'pptx',
    slideIndex: 2,
    slideCount: 4,
    selectedSlideIndexes: [2],
    selectedShapes: [{ id: 7, name: 'Title', text: 'Plan' }],
    editingShapeId: 7,
  },
};

test('the agent reads where the person is, the focused document first', () => {
  // The letter is passed second but must come first, as it is the focused one.
  const told = describeUserView({ projectShown: true, documents: [sheet, letter, deck] }, '/project');
  assert.deepEqual(told.split('\n'), [
    'The user is looking at this project. Documents shown (slideIndex and [paragraph] numbers match read_office_file):',
    '- Document 1 (untitled, not saved yet) (Word, focused): page 2 of 9; paragraphs [3]–[5]; selected text "two words"',
    '- sub/b.xlsx (Excel, unsaved edits): sheet "Q1"; active cell B2; selected B2:C3; showing A1:H20',
    '- /elsewhere/c.pptx (PowerPoint)',
  ]);
  assert.match(
    describeUserView({ projectShown: true, documents: [deck] }, '/elsewhere'),
    /c\.pptx \(PowerPoint\): slide 3 of 4 \(slideIndex 2\); selected: shape 7 "Title" "Plan"; typing in shape 7$/,
  );
  // Here the document in front replaces the usual heading, so the agent learns why it can't read
  // it.
  assert.match(
    describeUserView({ projectShown: false, documents: [{ ...deck, focused: true }] }, '/project'),
    /^The user is looking at \/elsewhere\/c\.pptx, which lies outside of this project/,
  );
  assert.match(
    describeUserView({ projectShown: false, documents: [letter] }, '/project'),
    /^The user is looking at Document 1, a new document without a file/,
  );
  assert.match(describeUserView(null, '/project'), /closed or busy/);
  assert.match(
    describeUserView({ projectShown: false, documents: [] }, '/project'),
    /elsewhere.+No document/,
  );
});

test('a window that never answers hides nothing of the others', async () => {
  type Reply = (value: object, sender: { readonly window: number }) => void;
  let reply: Reply | undefined;
  const messages = { listen: (_: unknown, listener: Reply) => void (reply = listener) };
  const sendTo = (window: number, _: unknown, { requestId }: { readonly requestId: string }) => {
    // Window 1 never replies, so the question can end only by its time limit.
    if (window !== 2) return window;
    // Only windows that were asked count.
    reply!({ requestId, documents: [deck] }, { window: 9 });
    // This reply arrives while the requests are still being sent, so the request must already be
    // registered by then.
    reply!({ requestId, documents: [{ ...sheet, focused: true }] }, { window });
    return window;
  };
  // Window 1 is in front. The sheet that window 2 reports as focused must therefore come back
  // unfocused, just as the sample has it.
  const workbench = { ids: () => [1, 2], frontId: () => 1 };
  const views = new UserViews(messages as never, { sendTo } as never, workbench);
  // A limit of 30 ms keeps the wait for the silent window short.
  const view = await views.ask('/project', 30);
  assert.deepEqual(view, { projectShown: true, documents: [sheet] });
});
