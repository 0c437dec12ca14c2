import assert from 'node:assert/strict';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { pathToFileURL } from 'node:url';
import type { McpServerEntry } from '#shared/agent/servers.ts';
import type { ApprovalItem, ToolItem } from '#shared/chat/items.ts';
import { agentRoom } from '#test-support/agent/agent-room.ts';
import { linkHintText, withSavedFiles } from './result-files.ts';

const program = join(import.meta.dirname, '../../../../../test-support/agent/tool-server.ts');
const server = (id: string, args: readonly string[], startsInProject = false): McpServerEntry => ({
  id,
  name: id,
  enabled: true,
  type: 'stdio',
  command: process.execPath,
  args,
  env: {},
  startsInProject,
});

test('the tools of a server answer in the chat once the person allowed them, whatever they answer', async () => {
  const room = await agentRoom({
    servers: [server('Notes', [program]), server('Inside', [program], true), server('Broken', ['-e', '0'])],
  });
  after(() => room.close());
  const place = room.place();
  const answering = setInterval(() => {
    for (const event of room.events)
      if (event.op === 'upsert' && event.item.type === 'approval' && event.item.status === 'pending')
        room.runner.approvals.answer(event.item.id, event.item.tool !== 'picture');
  }, 10);
  after(() => clearInterval(answering));
  const calls = ['echo', 'flood', 'refuse', 'picture'].map(name => ({
    tool: `mcp__Notes__${name}`,
    input: { text: 'Hello' },
  }));
  const told = ['mcp__Notes__echo', 'mcp__Inside__echo'].map((tool, at) => ({
    tool,
    input: { text: ['roots', 'Hello'][at] },
  }));
  await room.send(place, `[fake-tools]${JSON.stringify([...calls, ...told])}[/fake-tools]`);
  const items = await room.closed(place);

  const results = items.filter((item): item is ToolItem => item.type === 'tool').map(item => item.result!);
  const { path } = room.workspaces.list()[0]!;
  assert.match(
    results[0]!,
    /^Hello from .*kestro-program-/,
    'code of the project is not that of the program',
  );
  assert.deepEqual(results.slice(4), [pathToFileURL(path).href, `Hello from ${path}`]);
  assert.ok(results[1]!.length <= 100_000);
  assert.equal(results[2], 'Not today.');
  assert.match(results[3]!, /did not allow/);
  const approvals = items.filter((item): item is ApprovalItem => item.type === 'approval');
  assert.deepEqual(
    approvals.map(({ status }) => status),
    ['allowed', 'allowed', 'allowed', 'declined', 'allowed', 'allowed'],
  );
  const problem = items.find(({ type }) => type === 'error');
  assert.match(
    problem?.type === 'error' ? problem.message : '',
    /“Broken” can’t be used now: The program ended/,
  );
});

test('files of a result are saved and named, and links that stay links are told once', async () => {
  const data = Buffer.from('bytes').toString('base64');
  const dot = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGP4DwABAQEAG7buVgAAAABJRU5ErkJggg==';
  const saved: string[] = [];
  const result = await withSavedFiles(
    {
      content: [
        { type: 'text', text: 'Here.' },
        { type: 'image', data: dot, mimeType: 'image/png' },
        { type: 'resource', resource: { uri: 'x://y/plan.docx', blob: data } },
        { type: 'resource_link', uri: 'https://a.b/deck.pptx', name: 'deck.pptx' },
      ],
    },
    'draw',
    {
      async save(name, bytes) {
        if (name === 'plan.docx') throw new Error('The disk is full.');
        saved.push(`${name} ${Buffer.from(bytes).toString('base64')}`);
        return `generated/${name}`;
      },
    },
  );
  assert.match(saved.join(), /^draw-\d{8}-\d{6}\.png iVBORw0/);
  const texts = result.content.map(part => (part.type === 'text' ? part.text : part.type));
  assert.match(texts[2]!, /^Saved in the project as generated\/draw/);
  assert.match(texts[3]!, /not saved: The disk is full/);
  assert.deepEqual([texts[0], texts[1], texts[4]], ['Here.', 'image', 'resource_link']);
  assert.match(texts[5]!, /^These links are not saved[\s\S]*deck\.pptx \(deck\.pptx\)[\s\S]*save_link/);
  const many = Array.from({ length: 12 }, (_, at) => ({ uri: `https://a.b/${at}` }));
  assert.match(linkHintText(many), /- … 2 more/);
});
