/*
 * Runs the page code against real folders in the system's temporary directory, from parsing an
 * address through publishing, serving and withdrawing to the card in the chat. Most tests that
 * store pages share one root, so they keep apart by page id, and the symbolic link test makes
 * folders of its own. The listing test takes the first entry as its own page, which holds while no
 * other page in the root has changed later.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { parseArtifactUrl } from './artifact-address.ts';
import { presentArtifactItem } from './artifact-card.ts';
import { serveArtifact, withCspMeta } from './artifact-page.ts';
import {
  listArtifactMetas,
  publishArtifact,
  readArtifactVersion,
  renameArtifactMeta,
  withdrawArtifact,
} from './artifact-store.ts';
import { publishTool } from './publish-tool.ts';

const root = mkdtempSync(join(tmpdir(), 'kestro-artifacts-'));
after(() => rmSync(root, { recursive: true }));
/**
 * 32 characters lie within the 24 to 40 that isArtifactId accepts.
 */
const id = 'a'.repeat(32);
const host = `kestro-artifact://${id}.p-1`;

test('an address names a version of one page and nothing else', () => {
  const known = { workspaceId: 'p-1', artifactId: id };
  // Upper case reaches the scheme, the page id and the project id, and all must come back in lower
  // case. The query and the fragment are ignored.
  assert.deepEqual(parseArtifactUrl(`${host.toUpperCase()}/latest?x#y`), { ...known, version: 'latest' });
  assert.deepEqual(parseArtifactUrl(`${host}/v/12`), { ...known, version: 12 });
  // A version starts with 1 to 9 and has at most six digits, so 0, 01 and 1234567 fail. The others
  // fail for a longer path, a port or no path.
  const others = ['/v/0', '/v/01', '/v/1234567', '/latest/', '/v/3/index.html', ':80/latest', ''];
  for (const path of others) assert.equal(parseArtifactUrl(host + path), undefined, path);
  for (const url of ['nonsense', `http://${id}.p-1/latest`, `kestro-artifact://me@${id}.p-1/latest`])
    assert.equal(parseArtifactUrl(url), undefined, url);
});

test('versions follow each other, and each is served as it was published', async () => {
  // Both start at once under one key. The second must wait and read the first one's record, or
  // both would become version 1.
  await Promise.all(['one', 'two'].map(html => publishArtifact(root, { id, title: ' My  page ', html })));
  const [meta] = await listArtifactMetas(root);
  assert.deepEqual([meta?.title, meta?.versions.map(({ n }) => n)], ['My page', [1, 2]]);
  await renameArtifactMeta(root, id, 'Other');
  await assert.rejects(renameArtifactMeta(root, id, ' '), /Give the artifact a title/);
  await assert.rejects(renameArtifactMeta(root, 'b'.repeat(32), 'x'), /was deleted/);
  const latest = await readArtifactVersion(root, id, 'latest');
  assert.deepEqual([latest?.version, latest?.meta.title], [2, 'Other']);
  // A file alone doesn't make a version: the record names only 1 and 2, so /v/3 below must give
  // 404.
  writeFileSync(join(root, '.kestro/artifacts', id, 'v3.html'), 'never published');
  const get = async (path: string, method = 'GET') => {
    const answer = await serveArtifact({ url: host + path, method }, name =>
      name === 'p-1' ? root : undefined,
    );
    // The markup added on serving doesn't contain "one", so the last value tells version 1 from
    // version 2.
    return [answer.status, answer.headers?.['Cache-Control'], String(answer.body).includes('one')];
  };
  assert.deepEqual(await get('/v/1'), [200, 'private, max-age=31536000, immutable', true]);
  assert.deepEqual(await get('/latest'), [200, 'no-store', false]);
  for (const [path, method, status] of [
    ['/v/3', 'GET', 404],
    ['/v/1', 'POST', 405],
    ['/x', 'GET', 404],
  ] as const)
    assert.equal((await get(path, method))[0], status, path);
});

test('a folder of the project that leads elsewhere gets no page', async t => {
  const [given, outside] = ['given', 'outside'].map(name => mkdtempSync(join(tmpdir(), `kestro-${name}-`)));
  t.after(() => [given!, outside!].forEach(folder => void rmSync(folder, { recursive: true })));
  symlinkSync(outside!, join(given!, '.kestro'));
  // Matching the message keeps a failure of another kind from passing as the refusal of the link.
  await assert.rejects(publishArtifact(given!, { id, title: 'Page', html: 'one' }), /Symbolic links/);
  assert.deepEqual(readdirSync(outside!), []);
  // Listing treats a place that it can't read as empty, where publishing rejects.
  assert.deepEqual(await listArtifactMetas(given!), []);
});

test('a version is taken back, and with the last one the page', async () => {
  // An id of its own, so that withdrawing doesn't touch the page of the earlier test.
  const id = 'd'.repeat(32);
  for (const html of ['one', 'two']) await publishArtifact(root, { id, title: 'Page', html });
  // Has to be recursive, because it gets a single file for version 2 but the whole folder for the
  // last version.
  const discard = (path: string) => rm(path, { recursive: true });
  await withdrawArtifact(root, { id, version: 2 }, discard);
  assert.equal((await readArtifactVersion(root, id, 'latest'))?.version, 1);
  // Version 7 isn't in the record, so filtering leaves the list as long as it was and nothing is
  // discarded.
  await withdrawArtifact(root, { id, version: 7 }, discard);
  await withdrawArtifact(root, { id, version: 1 }, discard);
  assert.equal(existsSync(join(root, '.kestro/artifacts', id)), false);
});

test('a page in a file is locked before anything of it is read', () => {
  // In both pages a tag sits inside a comment, where a policy placed by searching for that tag
  // would have no effect. The first has no doctype and gets one; the second keeps its own.
  for (const html of ['<!-- <head> --><script>x</script>', '<!DOCTYPE html><!--<html>--><p><head>'])
    assert.match(
      withCspMeta(html),
      /^<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy"/i,
    );
});

test('a published page has its card in the place of the step', async () => {
  const { content } = await publishTool(root).handler({ title: 'New', html: '<p>' }, {});
  const result = content[0]?.type === 'text' ? content[0].text : '';
  const step = {
    id: 's',
    type: 'tool',
    name: 'publish_artifact',
    input: null,
    result,
    status: 'done',
  } as const;
  const card = presentArtifactItem(step);
  // The card keeps the id of the step, while the page's id goes into artifactId.
  assert.ok(card.type === 'artifact' && card.title === 'New' && card.version === 1 && card.id === 's');
  for (const other of [
    { ...step, status: 'error' },
    { ...step, result: '[artifact {}]' },
  ] as const)
    assert.equal(presentArtifactItem(other), other);
  // The id fails isArtifactId before a path is built from it, and the refusal comes back as a
  // result, not as a rejection.
  const refused = await publishTool(root).handler({ title: 'x', html: 'x', id: '../../x' }, {});
  assert.equal(refused.isError, true);
});
