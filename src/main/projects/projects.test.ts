/*
 * Tries out the projects' code on real files: manifests, names, chats, moves, searches and the
 * watch on folders. All of it happens below one temporary folder, which also takes the place of
 * the person's documents. Most tests open a manager on a data folder of their own and fill project
 * folders with folderWith, so they don't see each other's projects. Managers are closed and
 * settled after use, and the temporary folder is deleted at the end.
 */
import assert from 'node:assert/strict';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { isBroadFolder } from './document-project.ts';
import { listProjectFiles, newestFileMtime } from './files/list-files.ts';
import { matchingFiles, ProjectFileIndex } from './files/project-file-index.ts';
import { removeLegacySnapshots } from './list/legacy-snapshots.ts';
import { WorkspaceManager } from './list/workspace-manager.ts';
import { normalizeManifest, readManifest } from './manifest/manifest.ts';
import { workspaceFolderName } from './manifest/names.ts';
import { AppTrash } from './tree/app-trash.ts';
import { FileCommands } from './tree/file-commands.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-projects-'));
// projectsFolder reads this at each call, so it has to be set before the first create, or projects
// would land in the real documents folder.
process.env.KESTRO_DESKTOP_WORKSPACES_DIR = join(folder, 'made');
/**
 * Stands in for the real models and accepts each id as usable.
 */
const models = { defaultModel: () => ({ model: 'm', effort: 'low' }), usableModel: (id: string) => id };
/**
 * Opening the same name twice gives a second manager on the same stored list, much like a restart.
 */
const open = async (data: string) => {
  const manager = new WorkspaceManager(join(folder, data), models);
  await manager.load();
  after(async () => {
    // Closed first, so that no new work begins while settled waits for the old.
    manager.close();
    await manager.settled();
  });
  return manager;
};
// Deletes from a timer, after the hook has returned, and tries again where something still holds a
// file.
after(() => setTimeout(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 })));

/**
 * Keys are paths within the folder, and the folders above each file are made as needed.
 */
const folderWith = (name: string, files: Readonly<Record<string, string>>) => {
  const path = join(folder, name);
  for (const [file, text] of Object.entries(files)) {
    mkdirSync(join(path, file, '..'), { recursive: true });
    writeFileSync(join(path, file), text);
  }
  return path;
};

test('a manifest is read field by field', () => {
  // Each field goes wrong on its own: "yes" isn't true, "king" is no role, a blank path is
  // dropped, and the text "true" is no mark. The good entries beside them have to survive.
  const raw = {
    name: ' Plan ',
    client: ' Ann \n  Lee ',
    archived: 'yes',
    roleOverrides: { a: 'source', b: 'king', ' ': 'source' },
    clientFacing: { a: true, b: 'true' },
  };
  assert.deepEqual(normalizeManifest(raw), {
    version: 1,
    id: '',
    name: 'Plan',
    client: 'Ann Lee',
    codename: null,
    archived: false,
    template: null,
    roleOverrides: { a: 'source' },
    clientFacing: { a: true },
  });
  // What is no record gives null, not a manifest full of usual values; readManifest reports it as
  // invalid.
  for (const value of [[], 'text', null]) assert.equal(normalizeManifest(value), null);
});

test('names of projects fit every disk', () => {
  // Forbidden signs become dashes, dots and blanks at the ends go, and a reserved name gets a word
  // added even before an extension. The family is one character of 18 bytes, so 10 of them fill
  // the 180 bytes exactly; cutting by code points could split one.
  const cases: Readonly<Record<string, string>> = {
    'a/b: c?': 'a-b- c-',
    ' . ..': '',
    CON: 'CON workspace',
    'con.x': 'con workspace.x',
    ['👩‍👩‍👧'.repeat(20)]: '👩‍👩‍👧'.repeat(10),
  };
  for (const [name, made] of Object.entries(cases)) assert.equal(workspaceFolderName(name), made, name);
});

test('projects are made, adopted with what their folders say, and kept', async () => {
  const manager = await open('data');
  // The second call finds the folder taken and moves on to the next number.
  const [first, second] = [await manager.create('Report'), await manager.create('Report')];
  assert.deepEqual([first.name, second.name], ['Report', 'Report 2']);
  // The manifest's folder, and those that the roles bring along.
  assert.deepEqual(readdirSync(second.path).sort(), ['.kestro', 'Results', 'Sources', 'Templates']);
  assert.equal((await manager.addFolder(first.path)).id, first.id);

  // Like a project folder copied by hand: it carries the id of a project that is still in the
  // list.
  const manifest = { id: first.id, name: 'Copied', client: 'Ann' };
  const copied = folderWith('copy', { '.kestro/project.json': JSON.stringify(manifest), 'a.txt': '' });
  const adopted = await manager.addFolder(copied);
  assert.deepEqual([adopted.name, adopted.client], ['Copied', 'Ann']);
  assert.notEqual(adopted.id, first.id);

  // Reads from disk what the first manager saved. The newest project comes first, and each has the
  // one chat it was given when added.
  const again = await open('data');
  assert.deepEqual(
    again.list().map(({ name, chatCount }) => [name, chatCount]),
    [
      ['Copied', 1],
      ['Report 2', 1],
      ['Report', 1],
    ],
  );
  assert.equal(again.projectOf(join(copied, 'a.txt'))?.id, adopted.id);
  // Shares its beginning with the project's path but lies in a folder beside it.
  assert.equal(again.projectOf(`${copied} 2/a.txt`), undefined);
});

test('a broken manifest is set aside, and one behind a link never written', async () => {
  const manager = await open('broken');
  // JSON that ends too early. The exact text has to be found again where manifestRecovered points,
  // with a readable manifest in its old place.
  const broken = folderWith('broken-manifest', { '.kestro/project.json': '{"name": ' });
  const { manifestRecovered } = await manager.addFolder(broken);
  assert.equal(readFileSync(join(broken, manifestRecovered!), 'utf8'), '{"name": ');
  assert.equal((await readManifest(broken)).state, 'ok');

  // The description folder is a link that leads out of the project. Adding the project still
  // works, but nothing may be written at the link's target.
  const elsewhere = folderWith('elsewhere', { 'x.txt': '' });
  const linked = folderWith('linked', { 'a.txt': '' });
  symlinkSync(elsewhere, join(linked, '.kestro'));
  await manager.addFolder(linked);
  assert.deepEqual(readdirSync(elsewhere), ['x.txt']);
});

test('an index that can’t be read is never written over', async () => {
  // A folder where the list's file should be: reading fails, but not because it is missing.
  // Starting with an empty list would lose the stored one at the next save.
  mkdirSync(join(folder, 'locked/projects.json'), { recursive: true });
  const manager = new WorkspaceManager(join(folder, 'locked'), models);
  await assert.rejects(manager.load());
});

test('chats are pinned, archived and found', async () => {
  const { chats, list, create } = await open('chats').then(manager => ({
    chats: manager.chats,
    // Asks anew at each call, since a summary doesn't follow later changes.
    list: () => manager.list()[0]!,
    create: (name: string) => manager.create(name),
  }));
  const { id } = await create('Müller');
  // One more than may be pinned.
  const made = Array.from({ length: 11 }, (_, at) => chats.createChat(id, { title: `Chat ${at}` }));
  for (const chat of made.slice(0, 10)) await chats.pinChat(id, chat.id, true);
  await assert.rejects(chats.pinChat(id, made[10]!.id, true), /up to 10 chats/);
  // Archiving a pinned chat frees its place. The next pin is then 10, after the highest, and
  // doesn't fill the gap.
  await chats.archiveChat(id, made[0]!.id);
  await chats.pinChat(id, made[10]!.id, true);
  assert.equal(chats.chat(id, made[10]!.id).pin, 10);
  await assert.rejects(
    chats.pinChat(id, made[0]!.id, false).then(() => chats.pinChat(id, made[0]!.id, true)),
    /Unarchive/,
  );
  // One word is found in the project's name, without its umlaut, and the other in the chat's
  // title.
  assert.deepEqual(
    chats.listChats(null, 0, 5, 'muller 10').entries.map(({ chat }) => chat.title),
    ['Chat 10'],
  );
  assert.throws(() => chats.listChats(null, 0, 101), /Invalid chat page/);
  // The summary lists open chats only. With all of them deleted, the project still counts one: it
  // isn't left without an open chat.
  for (const chat of list().chats) await chats.deleteChat(id, chat.id);
  assert.equal(list().chatCount, 1);
});

test('files are moved without replacing any, and their marks go along', async () => {
  const manager = await open('files');
  // "a.txt" exists both at the top and in b, so that moving it there meets a file of the same
  // name.
  const root = folderWith('files-project', { 'a.txt': 'a', 'b/a.txt': 'other', 'b/c/d.txt': 'd' });
  const { id } = await manager.addFolder(root);
  const trash = new AppTrash(join(folder, 'removed'), async () => {});
  const commands = new FileCommands({
    workspaces: manager,
    trash,
    blank: async () => new Uint8Array(3),
    followMove: async () => {},
  });
  await manager.setRole(id, 'b/c', 'source');
  await assert.rejects(commands.moveEntry(id, 'a.txt', 'b'), /"a\.txt" already exists there/);
  await assert.rejects(commands.moveEntry(id, 'b', 'b/c'), /into itself/);
  await assert.rejects(commands.renameEntry(id, 'b', 'a.txt'), /already exists/);
  await assert.rejects(commands.renameEntry(id, '../x', 'y'), /outside the project/);
  // The role was given to "b/c" and has to follow the folder to its new path.
  await commands.renameEntry(id, 'b', 'B2');
  assert.deepEqual(manager.summary(id).roleOverrides, { 'B2/c': 'source' });

  // The second finds the name taken and gets a number, as new project folders do.
  const made = [await commands.createEntry(id, '', 'md'), await commands.createEntry(id, '', 'md')];
  assert.deepEqual(
    made.map(path => path.slice(root.length + 1)),
    ['Notes.md', 'Notes 2.md'],
  );
  await manager.setRole(id, 'B2/a.txt', 'output');
  await manager.update(id, { template: 'B2/a.txt' });
  // The default value is worked out at each call, so marks() reads the present state.
  const marks = ({ roleOverrides, template } = manager.summary(id)) => [roleOverrides, template];
  const before = marks();
  const token = await commands.trashEntry(id, 'B2');
  assert.equal(existsSync(join(root, 'B2')), false);
  // The marks of the file B2/a.txt, its role and its use as template, go with it, while the role
  // of the folder B2/c stays. Restoring has to bring back exactly what was there before.
  assert.deepEqual(marks(), [{ 'B2/c': 'source' }, null]);
  await commands.restoreEntry(token);
  assert.deepEqual(marks(), before);
  assert.equal(readFileSync(join(root, 'B2/c/d.txt'), 'utf8'), 'd');
  // Folders come first, then files without regard to case.
  assert.deepEqual(
    (await commands.folder(id, '')).map(({ name }) => name),
    ['B2', 'a.txt', 'Notes 2.md', 'Notes.md'],
  );
  assert.deepEqual(
    (await commands.find(id, 'notes')).map(({ relPath }) => relPath),
    ['Notes 2.md', 'Notes.md'],
  );
  // B2 has an "a.txt" already, so the dropped one is numbered and replaces nothing.
  const dropped = await commands.addFile(id, 'B2', 'a.txt', new Uint8Array([65]));
  assert.equal(dropped, join(root, 'B2/a 2.txt'));
  // Lies in the project but leads out of it. It is refused like a path above the root and a file
  // that isn't there.
  symlinkSync(tmpdir(), join(root, 'away'));
  assert.equal(await commands.fileToOpen(id, 'a.txt'), join(root, 'a.txt'));
  for (const path of ['away', '../x', 'none.txt']) await assert.rejects(commands.fileToOpen(id, path));
});

test('pins keep the order that they are given, and files their mark for clients', async () => {
  const manager = await open('pinned-data');
  const { id } = await manager.addFolder(folderWith('pinned', { 'a.txt': '' }));
  const places = ['one', 'two', 'three'].map(title => ({
    workspaceId: id,
    chatId: manager.chats.createChat(id, { title }).id,
  }));
  for (const { chatId } of places.slice(0, 2)) await manager.chats.pinChat(id, chatId, true);
  // The third chat isn't pinned. Naming it in the new order doesn't pin it.
  await manager.chats.reorderPins([places[1]!, places[0]!, places[2]!]);
  const pins = places.map(({ chatId }) => manager.chats.chat(id, chatId).pin);
  assert.deepEqual(pins, [1, 0, undefined]);

  await manager.setClientFacing(id, 'a.txt', true);
  assert.deepEqual(manager.summary(id).clientFacing, { 'a.txt': true });
  // Leaves no entry behind, rather than one with false.
  await manager.setClientFacing(id, 'a.txt', false);
  assert.deepEqual(manager.summary(id).clientFacing, {});
  await assert.rejects(manager.setClientFacing(id, '', true), /not the project folder/);
});

test('copies of projects that earlier versions kept are removed, and nothing else', async () => {
  // Only the copies and their list are to go; the chats beside them stay.
  const data = folderWith('old-data', {
    'workspaces/p1/blobs/a': '',
    'workspaces/p1/versions.json': '',
    'workspaces/p1/chats/c.json': '',
  });
  await removeLegacySnapshots(data);
  assert.deepEqual(readdirSync(join(data, 'workspaces/p1')), ['chats']);
});

test('walks end at their limits, and searches find by words and letters', async () => {
  const root = folderWith('walked', {
    'Q3 report.docx': '',
    'deep/deeper/reporting.txt': '',
    '.git/report': '',
    'node_modules/report.js': '',
  });
  // "deep/deeper" lies below the allowed depth, and the listing has to say that it is incomplete.
  assert.deepEqual((await listProjectFiles(root, { maxDepth: 1, maxDirs: 9, maxFiles: 9 })).truncated, true);
  assert.equal((await listProjectFiles(root, { maxDepth: 9, maxDirs: 9, maxFiles: 1 })).files.length, 1);
  assert.ok((await newestFileMtime(root)) > 0);
  const listing = await new ProjectFileIndex().files('id', root);
  const found = (query: string) => matchingFiles(listing, query).map(({ name }) => name);
  // Files in .git and node_modules match by name but aren't found. The queries below show that
  // words may come in another order and that letters may be left out, while an empty query finds
  // nothing.
  assert.deepEqual(found('report'), ['Q3 report.docx', 'reporting.txt']);
  assert.deepEqual(found('report q3'), ['Q3 report.docx']);
  assert.deepEqual(found('rprt'), ['Q3 report.docx', 'reporting.txt']);
  assert.deepEqual(found(''), []);
});

test('folders that hold all of a person’s files are no project', () => {
  // Handed in, so the result doesn't depend on who runs the test.
  const home = '/home/ann';
  for (const broad of ['/', '/home', home, `${home}/Downloads`]) assert.ok(isBroadFolder(broad, home), broad);
  for (const own of [`${home}/Documents/Reports`, '/data/work'])
    assert.equal(isBroadFolder(own, home), false, own);
});

test('changes in a folder and its loss are heard of', async () => {
  const manager = await open('watched-data');
  const root = folderWith('watched', { 'deep/a.txt': '' });
  const { id } = await manager.addFolder(root);
  const changed = new Set<string>();
  manager.folders.onFiles((_, paths) => {
    for (const path of paths) changed.add(path);
  });
  // Asks every 400 ms and fails after 10 seconds. The start time is set once, before the first
  // look.
  const until = async (holds: () => boolean) => {
    for (const since = Date.now(); !holds(); await new Promise(soon => setTimeout(soon, 400)))
      assert.ok(Date.now() - since < 10_000);
  };
  // The watch begins in a thread: until then nothing is heard.
  await until(() => {
    // Written again at each look, with new content: a change made before the watch began would
    // never be reported.
    writeFileSync(join(root, 'deep/a.txt'), `${Date.now()}`);
    return changed.has(join(root, 'deep/a.txt'));
  });
  rmSync(root, { recursive: true });
  // Asked for directly, so the test needn't wait for the watch to notice the loss.
  await manager.folders.checkFolders();
  assert.equal(manager.summary(id).missing, true);
  await assert.rejects(manager.folders.requireFolder(id), /can't be found/);
  mkdirSync(root);
  // The folder is back, if empty, and the mark disappears from the summary instead of turning
  // false.
  await manager.folders.requireFolder(id);
  assert.equal(manager.summary(id).missing, undefined);
});
