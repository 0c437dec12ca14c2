// A person types while saves, reloads and other programs' writes run into each other in random order. Whatever
// happens, no letter and no other program's text may vanish unless somebody decided so.
import assert from 'node:assert/strict';
import { existsSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import { documentsRoom, giveCopies } from '#test-support/documents-room.ts';
import { randomBelow } from '#test-support/random-below.ts';

/**
 * Rooms are collected here so that the hook removes them even when a run fails halfway.
 */
const rooms: ReturnType<typeof documentsRoom>[] = [];
after(() => rooms.forEach(room => void room.remove()));

const text = (bytes: Uint8Array | undefined) => new TextDecoder().decode(bytes);

/** An editor in a page, with the rules by which the real one treats events. */
class Editor {
  readonly #room: ReturnType<typeof documentsRoom>;
  document: OpenedDocument;
  content: string;
  /**
   * Counts edits and also serves as the edit generation sent with each save. The steps type
   * `own${edits + 1}`, so word own7 belongs to edit 7.
   */
  edits = 0;
  unsaved = false;
  conflict = false;
  /**
   * How many events were already taken in; listen() slices from here, so no event is applied
   * twice.
   */
  #heard = 0;

  constructor(room: ReturnType<typeof documentsRoom>, document: OpenedDocument) {
    this.#room = room;
    this.document = document;
    this.content = text(document.bytes);
    giveCopies(room.page, () => new TextEncoder().encode(this.content));
  }

  type(word: string): void {
    this.content += ` ${word}`;
    this.edits += 1;
    this.unsaved = true;
    const { docId, revision } = this.document;
    // Not awaited, so the notice of an edit can cross with saves and reloads that are under way.
    void this.#room.page.ask(IPC.edited, { docId, revision, editGeneration: this.edits, unsaved: true });
  }

  /** Answers what is on disk for certain now. */
  async save(): Promise<string | undefined> {
    const { docId, revision } = this.document;
    // Taken before the await, because typing may go on while the save runs. The answer speaks only
    // for this content.
    const [editGeneration, content] = [this.edits, this.content];
    const bytes = new TextEncoder().encode(content);
    const save = { docId, revision, editGeneration, bytes, automatic: true };
    const answer = await this.#room.page.ask(IPC.saveBytes, save);
    if (!('document' in answer)) return undefined;
    this.document = { ...this.document, revision: answer.document.revision };
    // If edit 5 was typed while generation 4 was being saved, the counts differ and the editor
    // stays unsaved.
    if (this.edits === editGeneration) this.unsaved = false;
    return content;
  }

  /** Takes in what the main process has told since the last time. */
  listen(): void {
    const events = this.#room.page.events(IPC.documentEvent);
    for (const event of events.slice(this.#heard)) {
      if (event.event === 'conflict') this.conflict = true;
      if (event.event === 'conflict-resolved') this.conflict = false;
      if (event.event !== 'reloaded') continue;
      // A reload names the edit generation that it may discard. With unsaved edit 5 and a reload
      // that discards 4, the newer typing wins and the event is skipped.
      if (this.unsaved && this.edits !== event.discarded) continue;
      this.document = event.document;
      this.content = text(event.document.bytes);
      this.unsaved = this.conflict = false;
    }
    this.#heard = events.length;
  }
}

/** What can be brought back. */
function versionsIn(data: string): readonly string[] {
  const folder = join(data, 'versions');
  if (!existsSync(folder)) return [];
  const names = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  return names.filter(name => name.endsWith('.txt')).map(name => readFileSync(join(folder, name), 'utf8'));
}

/**
 * Plays one random order of steps, then checks that each word can still be accounted for. The seed
 * fixes the numbers drawn, but not when answers arrive, so a failing seed may need several tries.
 */
async function run(seed: number): Promise<void> {
  const random = randomBelow(seed);
  const room = documentsRoom();
  rooms.push(room);
  const path = join(room.folder, 'shared.txt');
  writeFileSync(path, 'start');
  await room.documents.openGiven([path], 1);
  const answer = await room.page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const editor = new Editor(room, answer.document);
  /** Words that were on disk: they may be gone. */
  const settled = new Set<string>();
  // A save that gave no certain answer passes undefined, which settles nothing.
  const settle = (content: string | undefined) => content?.split(' ').forEach(word => void settled.add(word));
  const theirs: string[] = [];
  const underWay: Promise<unknown>[] = [];

  // Each step is equally likely; typing stands twice, which gives it two chances in seven.
  const steps = [
    () => editor.type(`own${editor.edits + 1}`),
    () => editor.type(`own${editor.edits + 1}`),
    () => underWay.push(editor.save().then(settle)),
    () => room.happened.windowFocused.emit(),
    () => editor.listen(),
    () => {
      // As sync programs do: a new file takes the old one's place.
      const word = `theirs${'+'.repeat(theirs.length + 1)}`;
      // The new file holds none of the words that were on disk before, neither the editor's nor
      // earlier ones of this program.
      writeFileSync(`${path}.new`, `start ${word}`);
      // Read before the rename, since the old content can't be had afterwards. Those words were
      // replaced by the other program, so their absence later isn't counted as a loss.
      const before = readFileSync(path, 'utf8');
      renameSync(`${path}.new`, path);
      theirs.push(word);
      settle(before);
    },
    () => {
      // Conflict events must be taken in first, or the choice would rest on a stale flag.
      editor.listen();
      if (!editor.conflict) return;
      const keep = random(2) ? 'mine' : 'theirs';
      // Keeping mine is a decision against the text on disk, so its words may go. Keeping theirs
      // settles nothing here: own words given up must still turn up at the end, for example in a
      // version.
      if (keep === 'mine') settle(readFileSync(path, 'utf8'));
      underWay.push(room.page.ask(IPC.resolveConflict, { docId: editor.document.docId, keep }));
    },
  ];
  for (let step = 0; step < 60; step++) {
    steps[random(steps.length)]!();
    if (random(3) === 0) await sleep(random(4));
  }
  // The words of finished saves are settled only once these promises are through.
  await Promise.all(underWay);
  // Gives late reloads and conflicts time to reach the editor before its content is compared with
  // the disk.
  for (let quiet = 0; quiet < 3; quiet++) {
    room.happened.windowFocused.emit();
    await sleep(30);
    editor.listen();
  }

  const onDisk = readFileSync(path, 'utf8');
  for (const version of versionsIn(room.data)) settle(version);
  // A word counts as kept if it is in the editor, on disk, in a version, or was settled on the
  // way.
  const kept = new Set([...editor.content.split(' '), ...onDisk.split(' '), ...settled]);
  for (let edit = 1; edit <= editor.edits; edit++)
    assert.ok(kept.has(`own${edit}`), `seed ${seed}: own${edit} is lost`);
  for (const word of theirs) assert.ok(kept.has(word), `seed ${seed}: ${word} was written over`);
  const record = room.documents.registry.get(editor.document.docId)!;
  // Editor and disk may differ at the end, but only while the registry still marks the document as
  // dirty.
  if (editor.content !== onDisk) assert.ok(record.dirty, `seed ${seed}: unsaved work without its mark`);
}

test('nothing is lost between typing, saving, reloading and other programs', async () => {
  const runs = Number(process.env.KESTRO_RACES ?? 40);
  // Runs go in batches of eight at once: with 10 runs, seeds 1 to 8 and then 9 and 10.
  for (let seed = 1; seed <= runs; seed += 8) {
    await Promise.all(Array.from({ length: Math.min(8, runs - seed + 1) }, (_, index) => run(seed + index)));
  }
});
