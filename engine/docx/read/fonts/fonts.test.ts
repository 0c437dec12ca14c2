/*
 * Checks how a run's font is chosen by script: the East Asian family from theme and language, the
 * hint for shared characters, the complex-script font, and the text color against a background.
 * The cases share one plain font and one theme, and vary them by spreading copies.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readTheme } from '#docx/read/styles/theme.ts';
import { complexScriptFont } from './complex-script.ts';
import { eastAsianFamily, eastAsianFont, eastAsianFontPieces, hintedEastAsian } from './east-asian.ts';
import { contrastingTextColor } from './text-font.ts';

const font = { family: 'Calibri', size: 11, color: '#000000' };
const theme = { ...readTheme(undefined), minorScripts: { Hant: 'PMingLiU', Jpan: 'MS Mincho' } };

test('the East Asian face comes from the theme and the language', () => {
  const selector = { ...font, eastAsiaTheme: 'minorEastAsia', eastAsiaFamily: 'SimSun' };
  assert.equal(eastAsianFamily({ ...font, eastAsiaFamily: 'SimSun' }, theme, '漢'), 'SimSun');
  // Without a language, an ideograph tries Jpan, Hans and Hant in that order, so the Japanese face
  // wins although Hant has one too.
  assert.equal(eastAsianFamily(selector, theme, '漢'), 'MS Mincho');
  assert.equal(eastAsianFamily(selector, { ...theme, eastAsiaLanguage: 'zh-TW' }, '漢'), 'PMingLiU');
  // Korean names a script that this theme has no face for; neither the text nor `eastAsiaFamily`
  // is then asked.
  assert.equal(eastAsianFamily(selector, { ...theme, eastAsiaLanguage: 'ko-KR' }, '漢'), undefined);
  assert.equal(eastAsianFamily({ ...selector, eastAsiaTheme: 'majorHAnsi' }, theme, '漢'), 'Calibri Light');
});

test('characters that both faces have follow the hint', () => {
  const cases: [string, string | undefined, string | undefined, boolean][] = [
    ['§', 'eastAsia', undefined, true],
    ['§', undefined, 'zh-CN', false],
    ['A', 'eastAsia', 'zh-CN', false],
    ['é', 'eastAsia', 'ja-JP', false],
    ['é', 'eastAsia', 'zh-CN', true],
    ['Ж', 'eastAsia', undefined, true],
  ];
  for (const [char, hint, language, expected] of cases) {
    assert.equal(hintedEastAsian(char, hint, language), expected, `${char} ${hint} ${language}`);
  }
  // The accent is in no East Asian range, but a combining mark stays with its base, or it would
  // start a piece of its own.
  assert.deepEqual(eastAsianFontPieces('a漢\u0301b', undefined, undefined), [
    { text: 'a', eastAsian: false },
    { text: '漢\u0301', eastAsian: true },
    { text: 'b', eastAsian: false },
  ]);
  // Substitutes come before the run's own fallbacks, so `X` ends the list.
  assert.deepEqual(
    eastAsianFont({ ...font, fallbackFamilies: ['simsun', 'X'] }, 'SimSun').fallbackFamilies?.at(-1),
    'X',
  );
});

test('a complex-script font is made only where it differs', () => {
  const asIs = <T>(value: T) => value;
  // Equal size and family, with missing bold and italic read as false, leave nothing to differ.
  assert.equal(complexScriptFont({ ...font, complexSize: 11 }, font, asIs), undefined);
  const made = complexScriptFont(
    { ...font, complexFamily: 'Times New Roman (Body CS)', complexBold: true },
    font,
    asIs,
  );
  assert.deepEqual(
    [made?.family, made?.bold, made?.runFamily, made?.runBold],
    ['Times New Roman', true, 'Calibri', false],
  );
});

test('automatic text stands out from its background', () => {
  // Only `#` with six hexadecimal digits counts as a background, so the last two give nothing.
  const cases = { '#000080': '#ffffff', '#ffff00': '#000000', auto: undefined, '000080': undefined };
  for (const [background, color] of Object.entries(cases))
    assert.equal(contrastingTextColor(background), color);
});
