import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { textFileTools } from './text-files.ts';

const root = mkdtempSync(join(tmpdir(), 'kestro-text-files-'));
after(() => rmSync(root, { recursive: true }));

const context = {
  root,
  guard: { check: async () => {} },
  hasUnsavedEdits: async () => false,
} as unknown as Parameters<typeof textFileTools>[0];
const tools = textFileTools(context, {
  write: async (path, bytes) => writeFileSync(path, bytes),
  remove: async path => rmSync(path),
  moveToTrash: async path => rmSync(path),
});

async function use(name: string, input: object): Promise<string> {
  const { content } = await tools.find(tool => tool.name === name)!.handler(input as never, {});
  return content[0]!.type === 'text' ? content[0]!.text : '';
}

test('an edited text keeps its encoding and line ends, and a replaced one stays readable for others', async () => {
  const utf8 = (text: string) => Buffer.from(text);
  const latin = (text: string) => Buffer.from(text, 'latin1');
  const wide = (text: string) => Buffer.from(`\ufeff${text}`, 'utf16le');
  const edit = { old_string: 'ä\nb', new_string: 'ö\nc\nd' };
  const cases: readonly [before: Buffer, after: Buffer, replaced: Buffer][] = [
    [utf8('ä\nb'), utf8('ö\nc\nd'), utf8('ü')],
    [utf8('\ufeffä\r\nb\r\n'), utf8('\ufeffö\r\nc\r\nd\r\n'), utf8('\ufeffü')],
    [latin('Zahl;ä\r\nb'), latin('Zahl;ö\r\nc\r\nd'), utf8('\ufeffü')],
    [wide('ä\nb'), wide('ö\nc\nd'), utf8('\ufeffü')],
  ];
  for (const [before, edited, replaced] of cases) {
    writeFileSync(join(root, 'a.csv'), before);
    assert.equal(await use('edit_text_file', { path: 'a.csv', ...edit }), 'Edited a.csv.');
    assert.deepEqual(readFileSync(join(root, 'a.csv')), edited);
    await use('write_text_file', { path: 'a.csv', content: 'ü' });
    assert.deepEqual(readFileSync(join(root, 'a.csv')), replaced);
  }
  writeFileSync(join(root, 'a.csv'), latin('ä'));
  await use('edit_text_file', { path: 'a.csv', old_string: 'ä', new_string: 'ä → b' });
  assert.deepEqual(readFileSync(join(root, 'a.csv')), utf8('\ufeffä → b'));
});

test('what can’t be edited is told, and stays', async () => {
  writeFileSync(join(root, 'picture'), Uint8Array.of(1, 0, 2));
  writeFileSync(join(root, 'three'), 'aaa');
  const cases: readonly [input: object, told: RegExp][] = [
    [{ path: 'picture', old_string: 'a', new_string: 'b' }, /holds no text/],
    [{ path: 'three', old_string: 'b', new_string: 'c' }, /not found/],
    [{ path: 'three', old_string: 'a', new_string: 'b' }, /matches 3 times/],
    [{ path: '.', old_string: 'a', new_string: 'b' }, /Not the project folder itself/],
    [{ path: 'x.docx', old_string: 'a', new_string: 'b' }, /office tools/],
  ];
  for (const [input, told] of cases) assert.match(await use('edit_text_file', input), told);
  assert.equal(readFileSync(join(root, 'three'), 'utf8'), 'aaa');
});
