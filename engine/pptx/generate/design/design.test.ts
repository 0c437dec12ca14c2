/*
 * Pins how text styles are read from slides and how designs are matched, with decks built in
 * memory. Styles are read from hand-written shape markup, so each box's place and size decides its
 * role. Fingerprints are compared first as plain objects, then through whole files, where swapping
 * one theme color is enough to part two designs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { slideFile, withPart } from '#test-support/office-file.ts';
import { compareDesigns, knownDesigns, storedDesign, textStylesOf } from './files.ts';
import { compareMasterFingerprints, isExactMasterMatch, type MasterFingerprint } from './fingerprints.ts';

/**
 * `look` starts inside the opening `a:rPr` tag, so it must bring the closing `>` itself, and may
 * add child elements after it. Each `|` in `text` starts a new paragraph.
 */
const box = (id: number, y: number, text: string, look: string, ph = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Box ${id}"/><p:cNvSpPr/><p:nvPr>${ph}</p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="${y}"/><a:ext cx="900000" cy="900000"/></a:xfrm></p:spPr><p:txBody><a:bodyPr/>${text
    .split('|')
    .map(line => `<a:p><a:pPr algn="ctr"/><a:r><a:rPr ${look}</a:rPr><a:t>${line}</a:t></a:r></a:p>`)
    .join('')}</p:txBody></p:sp>`;

test('titles and body text are told as they look, with what the slide says itself', () => {
  const own =
    'sz="2800" b="1"><a:solidFill><a:srgbClr val="112233"/></a:solidFill><a:latin typeface="+mj-lt"/>';
  // No box is a placeholder, so place and size decide. "Low" is larger at 40 pt but lies too far
  // down, so the 28 pt box becomes the title. "One|Two" counts as body for its line break.
  const { reason, title, body } = textStylesOf(
    slideFile([
      box(2, 5_000_000, 'Low', 'sz="4000">') +
        box(3, 0, 'Title', own) +
        box(4, 900_000, 'One|Two', 'sz="1200">'),
    ]),
  );
  assert.equal(reason, null);
  assert.equal(title?.fontSizePt, 28);
  assert.equal(title?.evidence.match, 'geometry');
  // `fontFamily` is missing because `+mj-lt` only points to the theme's font.
  assert.deepEqual(title?.evidence.observedFields, ['fontSizePt', 'color', 'bold', 'alignment']);
  assert.deepEqual([body?.fontSizePt, body?.paragraphCount, body?.evidence.sampleText], [12, 2, 'One Two']);
  const empty = textStylesOf(slideFile(['']));
  assert.equal(empty.body?.evidence.match, 'theme-only');
  assert.match(empty.reason ?? '', /^No body text block was found/);
});

test('two masters are one design when colors, fonts and a name agree', () => {
  const colors = Object.fromEntries(
    'dk1 lt1 dk2 lt2 accent1 accent2 accent3 accent4 accent5 accent6 hlink folHlink'
      .split(' ')
      .map(slot => [slot, '#112233']),
  );
  const one: MasterFingerprint = {
    masterName: 'Company',
    layoutNames: ['Cover', 'Text'],
    themeColors: colors,
    headingFont: 'Arial',
    bodyFont: 'Arial',
  };
  // Each row holds a change to `one`, the expected tie or first difference, and whether the match
  // is exact. In the fifth row both color and font differ, but colors are compared first.
  const cases: readonly (readonly [Partial<MasterFingerprint>, string, boolean])[] = [
    [{ masterName: ' 1_company ' }, 'master-name', true],
    [{ layoutNames: ['Cover', 'cover', 'Text'] }, 'master-name', false],
    [{ masterName: 'Other', layoutNames: ['x', ' text '] }, 'layout-name', false],
    [{ masterName: 'Other', layoutNames: ['x'] }, 'master and layout names', false],
    [{ bodyFont: 'Calibri', themeColors: { ...colors, accent3: '#000000' } }, 'theme colour accent3', false],
    [{ bodyFont: 'Calibri' }, 'body font', false],
  ];
  for (const [change, told, exact] of cases) {
    const other = { ...one, ...change };
    const comparison = compareMasterFingerprints(one, other);
    assert.equal(comparison.matches ? comparison.by : comparison.difference, told);
    assert.equal(isExactMasterMatch(one, other), exact, told);
  }
  const file = slideFile(['']);
  const repainted = withPart(file, 'ppt/theme/theme1.xml', text => text.replace('4472C4', '000000'));
  assert.equal(compareDesigns(file, file).exact, true);
  assert.equal(compareDesigns(file, repainted).because, 'theme colour accent1');
});

test('a design that was kept is known again in other presentations', () => {
  const file = slideFile(['']);
  const repainted = withPart(file, 'ppt/theme/theme1.xml', text => text.replace('4472C4', '000000'));
  // "Other" fails on a color, and "Bare" has neither colors nor fonts to compare. "Company" passes
  // through JSON to show that a kept design survives being stored as text.
  const kept = [
    { name: 'Other', master: storedDesign(repainted)! },
    { name: 'Bare', master: { layouts: [] } },
    { name: 'Company', master: JSON.parse(JSON.stringify(storedDesign(file))) },
  ];
  assert.deepEqual(knownDesigns(slideFile(['', '']), kept), ['Company']);
});
