/*
 * Sends messages through a whole agent room to a model service started for these tests, and checks
 * both what the chat tells and what the service was sent. All tests share that one room and
 * service. The fields failure, mostLetters and stopReason steer how the service answers, so a test
 * that sets one puts it back for the next, while service.requests keeps growing and is read from
 * its end. The last test looks at the files that the others left, so it has to stay last.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import sharp from 'sharp';
import { z } from 'zod';
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { ChatItem, ErrorItem } from '#shared/chat/items.ts';
import { type AgentRoom, agentRoom } from '#test-support/agent/agent-room.ts';
import { type Failure, startModelService } from '#test-support/agent/model-service.ts';
import { oldWordFile } from '#test-support/documents/old-word-file.ts';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';

/**
 * The path decides the outcome: "gone" fails, "long" gives a little over 100,000 characters, and
 * other paths give a short text that is easy to find again.
 */
const read = tool('read_it', 'Reads', { path: z.string() }, async ({ path }) =>
  path === 'gone'
    ? fail(new Error('There is no such file.'))
    : ok(`text of ${path}${path === 'long' ? 'x'.repeat(100_000) : ''}`),
) as unknown as ToolDefinition;

const service = await startModelService();
/**
 * The short silence lets the tests of a silent service end in seconds, where the loop's own limits
 * are minutes.
 */
const room: AgentRoom = await agentRoom({ address: service.address, tools: [read], silenceMs: 1500 });
after(async () => {
  await room.close();
  service.close();
});

/**
 * Writes the tool calls into the message itself, from where the service takes them. Several paths
 * in one list ask for several calls.
 */
const calls = (...paths: readonly string[]) =>
  `[fake-tools]${JSON.stringify(paths.map(path => ({ tool: 'read_it', input: { path } })))}[/fake-tools]`;

/** What the chat tells, without what differs from run to run. */
const told = (items: readonly ChatItem[]) =>
  items.map(item => {
    // The ids of items are random or come from the service, so only status and result are
    // compared.
    if (item.type === 'tool') return `${item.status}: ${item.result}`;
    return item.type === 'assistant' ? item.text : item.type;
  });

// The two models belong to different services with different request formats, so the loop is tried
// with both.
for (const model of ['claude-haiku-5-5', 'gpt-6-luna'])
  test(`${model}: calls tools until there is an answer, and remembers the talk`, async () => {
    service.failure = undefined;
    const place = room.place();
    await room.send(place, `Read both. ${calls('a', 'gone')}`, model);
    assert.deepEqual(told(await room.closed(place)), [
      'user',
      'done: text of a',
      'error: There is no such file.',
      service.answer,
      'result',
    ]);
    // The same place as before, so the request has to carry the first turn as well.
    await room.send(place, 'And now?', model);
    await room.closed(place);
    // One service takes the talk as messages, the other as input.
    const { messages, input } = service.requests.at(-1)!.body;
    const sent = JSON.stringify(messages ?? input);
    for (const text of ['Read both.', 'text of a', service.answer, 'And now?'])
      assert.equal(sent.split(text).length, 2, text);
  });

test('attached documents go along as their text, and those that can’t be read say why', async () => {
  const folder = join(room.folder, 'attachments', 'one');
  mkdirSync(folder, { recursive: true });
  const offer = wordFile('<w:p><w:r><w:t>It costs 4,200.</w:t></w:r></w:p>');
  // The first four are readable, each by another way: two current formats, a template and an old
  // binary file. The last two make textOf give its sentences for locked and damaged documents.
  const files: Readonly<Record<string, Uint8Array>> = {
    'offer.docx': offer,
    'figures.xlsx': sheetFile({ One: '<sheetData><row r="1"><c r="A1"><v>77123</v></c></row></sheetData>' }),
    'design.potx': slideFile(['']),
    'old.doc': oldWordFile({ paragraphs: [{ runs: [{ text: 'Of the last century\r' }] }] }),
    'locked.docx': await encryptPackageWithPassword(offer, 'key'),
    'broken.docx': offer.subarray(0, 200),
  };
  const attachmentPaths = Object.entries(files).map(([name, bytes]) => {
    writeFileSync(join(folder, name), bytes);
    return join(folder, name);
  });
  const place = room.place();
  const model = { model: 'claude-haiku-5-5', effort: 'low' };
  // Goes to the runner directly, with the model named in the call, since attachments have to come
  // along.
  await room.runner.sendOrHold({ ...place, ...model, text: 'What does it cost?', attachmentPaths });
  await room.closed(place);
  const sent = JSON.stringify(service.requests.at(-1)!.body.messages);
  // One text for each file, in the order of the table above. "Slide size" shows that the template
  // was read, though its only slide is empty.
  for (const text of [
    'It costs 4,200.',
    '77123',
    'Slide size',
    'last century',
    'locked with a password',
    'is damaged',
  ])
    assert.ok(sent.includes(text), text);
});

test('photos go along upright and as large as services take them, and damaged pictures don’t', async () => {
  const folder = join(room.folder, 'attachments', 'photos');
  mkdirSync(folder, { recursive: true });
  const attachmentPaths = ['photo.jpg', 'broken.png'].map(name => join(folder, name));
  const photo = sharp({ create: { width: 4000, height: 1000, channels: 3, background: 'red' } });
  // Orientation 6 means that the stored picture has to be turned by 90 degrees, so 4000 × 1000 is
  // 1000 × 4000 when upright. Halved to a longest side of 2000, that makes the 500 × 2000 expected
  // below.
  writeFileSync(attachmentPaths[0]!, await photo.withMetadata({ orientation: 6 }).jpeg().toBuffer());
  writeFileSync(attachmentPaths[1]!, 'no picture');
  const place = room.place();
  const model = { model: 'claude-haiku-5-5', effort: 'low' };
  await room.runner.sendOrHold({ ...place, ...model, text: 'What is it?', attachmentPaths });
  await room.closed(place);
  // The chat is new, so its first message is the one with the attachments. Only a picture part has
  // a source; the damaged file comes as text.
  const parts = service.requests.at(-1)!.body.messages![0]!.content as unknown as readonly {
    readonly text?: string;
    readonly source?: { readonly data: string };
  }[];
  const sent = sharp(Buffer.from(parts.find(({ source }) => source)!.source!.data, 'base64'));
  const { width, height } = await sent.metadata();
  assert.deepEqual([width, height], [500, 2000]);
  // The dot doesn't match a line break, so the name has to stand in the opening tag and the
  // sentence on the line after it.
  assert.match(parts.map(({ text }) => text).join(), /broken\.png.*\n.*damaged/);
});

test('a chat goes on with the model of another service', async () => {
  const place = room.place();
  await room.send(place, `Read. ${calls('a')}`, 'claude-haiku-5-5');
  await room.closed(place);
  await room.send(place, 'Go on', 'gpt-6-luna');
  // Only the end is compared, since the items of the first turn stand before it. The talk it sends
  // on includes a tool call that the other service wrote.
  assert.deepEqual(told(await room.closed(place)).slice(-3), ['user', service.answer, 'result']);
});

/**
 * Name, what the service does, the sentence expected, and whether another try is offered. Only the
 * long chat offers none, as the same talk would be refused again.
 */
const failures: readonly [string, Failure, RegExp, boolean][] = [
  ['a refused key', { status: 401 }, /key for Claude Haiku 5\.5 was refused.*Settings/, true],
  ['an unknown model', { status: 404 }, /isn’t available with your key/, true],
  ['a bad request', { status: 400, message: 'bad tool' }, /refused the request: bad tool/, true],
  ['a long chat', { status: 400, message: 'prompt is too long' }, /grown too long.*new chat/, false],
  ['a cut stream', 'cut', /connection to Claude Haiku 5\.5 was lost/, true],
  ['silence', 'silence', /connection to Claude Haiku 5\.5 was lost/, true],
];
for (const [name, failure, text, canRetry] of failures)
  test(`${name} closes the turn with a sentence, and the next message goes`, async () => {
    service.failure = failure;
    const place = room.place();
    await room.send(place, 'Hello');
    const items = await room.closed(place);
    const error = items.find((item): item is ErrorItem => item.type === 'error')!;
    assert.match(error.message, text);
    // Compared with true because an item that offers no other try may leave the field out.
    assert.equal(error.canRetry === true, canRetry);
    assert.equal(items.at(-1)!.type, 'result');
    service.failure = undefined;
    // Goes on without a new message from the person: the failed turn kept the question, so it can
    // still be answered.
    await room.runner.continueChat(place);
    assert.deepEqual(told(await room.closed(place)).slice(-2), [service.answer, 'result']);
  });

test('a service that finds a talk too long gets less of it, and the turn goes on', async () => {
  const place = room.place();
  // Four results of some 100,000 characters each make a talk of more than 400,000.
  await room.send(place, `Read them. ${calls('long', 'long', 'long', 'long')}`);
  await room.closed(place);
  // Set only now, so that the first turn can gather the long talk unhindered. The loop begins
  // without a limit on characters, is refused, and tries again with its smaller sizes.
  service.mostLetters = 300_000;
  await room.send(place, 'And now?');
  assert.deepEqual(told(await room.closed(place)).slice(-3), ['user', service.answer, 'result']);
  service.mostLetters = Infinity;
});

test('an answer that broke off says so, and can be gone on with', async () => {
  // The client reports this reason as "length", for which assertWhole throws.
  service.stopReason = 'max_tokens';
  const place = room.place();
  await room.send(place, 'Hello');
  const items = await room.closed(place);
  service.stopReason = 'end_turn';
  // The text that came before the break stays in the chat, and the error follows it.
  assert.deepEqual(told(items), ['user', service.answer, 'error', 'result']);
  await room.runner.continueChat(place);
  assert.deepEqual(told(await room.closed(place)).slice(-2), [service.answer, 'result']);
});

test('a limit is told with its time', async () => {
  // The header counts seconds: 120 / 60 gives the 2 minutes expected below.
  service.failure = { status: 429, headers: { 'retry-after': '120' } };
  const place = room.place();
  await room.send(place, 'Hello');
  const error = (await room.closed(place)).find((item): item is ErrorItem => item.type === 'error')!;
  assert.match(error.message, /again in 2 minutes/);
  service.failure = undefined;
});

test('Stop ends a turn whose service is silent', async () => {
  service.failure = 'silence';
  const place = room.place();
  const before = service.requests.length;
  await room.send(place, 'Hello');
  // Waits until the request has reached the service, so that Stop meets a turn that is under way.
  // Each round gives way to the event loop, without which the request could never arrive.
  while (service.requests.length === before) await new Promise(setImmediate);
  room.runner.stop(place);
  // A turn that the silence ended would tell an error.
  assert.deepEqual(told(await room.closed(place)), ['user', 'result']);
  service.failure = undefined;
});

test('no key stands in what is kept of the chats', () => {
  const texts = readdirSync(room.folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => readFileSync(join(entry.parentPath, entry.name), 'utf8'));
  // Without files the next check would pass for nothing, so there have to be enough of them.
  assert.ok(texts.length > 10);
  assert.ok(texts.every(text => !/(?:openai|anthropic)-secret/.test(text)));
});
