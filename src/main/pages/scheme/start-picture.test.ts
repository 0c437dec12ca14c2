/*
 * A kept picture has to come back only where it fits and holds nothing but harmless markup and
 * styles. Each step makes a new `StartPictures`, as another start would, so what one leaves
 * reaches the next through the file alone.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, beforeEach, test } from 'node:test';
import { StartPictures } from './start-picture.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-picture-'));
after(() => rmSync(folder, { recursive: true }));
const file = join(folder, 'picture.json');
const page = '<html><head></head><body></body></html>';
const picture = {
  markup:
    '<div class="a" style="color: rgb(1, 2, 3);"><button data-choice="C:\\R&amp;D.docx">New</button></div>',
  styles: '.a { color: red; }',
  systemDark: false,
};
/**
 * The JSON text of this answer is kept with the picture and has to be equal at the next start.
 */
const english = async () => ({ language: 'en', session: null });

// Written anew each time, since the tests damage or replace the file.
beforeEach(async () => {
  await new StartPictures(file, english).keep(picture);
});

test('the next start shows the picture where it would look the same', async () => {
  const drawn = await new StartPictures(file, english).drawnInto(page);
  assert.ok(drawn?.includes(`<body aria-busy="true">${picture.markup}`));
  assert.ok(drawn?.includes(picture.styles));

  // Another language, another session, and no Start screen at all.
  for (const other of [{ language: 'de', session: null }, { language: 'en', session: '{}' }, undefined])
    assert.equal(await new StartPictures(file, async () => other).drawnInto(page), undefined);
  // The cut falls within the last key, so the text no longer parses.
  writeFileSync(file, readFileSync(file, 'utf8').slice(0, -9));
  assert.equal(await new StartPictures(file, english).drawnInto(page), undefined);
});

test('a file that could run or load something is ignored', async () => {
  // What it fits stays valid, so only the change below can be the reason for ignoring the file.
  const kept = JSON.parse(readFileSync(file, 'utf8'));
  // Permitted tags are taken out once and no angle bracket may remain: `<<div>script>` leaves
  // `<script>` and is refused. Styles may hold no backslash either, which could spell `url` in
  // another way.
  const hostile = [
    { markup: '<script>harm()</script>' },
    { markup: '<div onclick="harm()"></div>' },
    { markup: '<div class="a"onclick="harm()"></div>' },
    { markup: '<svg/onload=harm()>' },
    { markup: '<img src="x">' },
    { markup: '<<div>script>harm()</script>' },
    { markup: '<div style="background: url(http://a.example/)"></div>' },
    { markup: '<div style="background: &#117;rl(//a.example)"></div>' },
    { markup: '<!--' },
    { markup: ['<p>'] },
    { styles: '</style><script>harm()</script>' },
    { styles: '@import "http://a.example/a.css";' },
    { styles: '.a { background: u\\72l(http://a.example/) }' },
  ];
  for (const change of hostile) {
    writeFileSync(file, JSON.stringify({ ...kept, ...change }));
    const drawn = await new StartPictures(file, english).drawnInto(page);
    assert.equal(drawn, undefined, JSON.stringify(change));
  }
});
