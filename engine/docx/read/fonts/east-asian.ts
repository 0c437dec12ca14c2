// Which characters of a run take its East Asian face, and which face that is.
import type { Font } from '#docx/model/font.ts';
import type { WordTheme } from '#docx/read/styles/theme.ts';
import { scriptOfLanguage } from '#drawing/text/language-script.ts';
import { candidateScripts, scriptOf } from './script-ranges.ts';
import type { WordFont } from './word-font.ts';

/** The run's East Asian family: what its theme selector gives for this text, else the one that it names. */
export function eastAsianFamily(font: WordFont, theme: WordTheme, text: string): string | undefined {
  const selector = font.eastAsiaTheme;
  if (!selector) return font.eastAsiaFamily;
  const major = selector.startsWith('major');
  if (!selector.endsWith('EastAsia')) return major ? theme.major : theme.minor;
  const named = major ? theme.majorEastAsia : theme.minorEastAsia;
  if (named) return named;
  const faces = major ? theme.majorScripts : theme.minorScripts;
  const language = theme.eastAsiaLanguage ?? font.eastAsiaLanguage;
  const script = language && scriptOfLanguage(language);
  if (script) return faces[script];
  const found = candidateScripts(text, 'eastAsia').find(each => faces[each]);
  return found && faces[found];
}

/** Latin-1 characters that the East Asian face draws under the hint; U+00A1 to U+00F7 otherwise stay Latin. */
const HINTED_LATIN = new Set('¡¤§¨ª\u00AD¯°±²³´¶·¸¹º¼½¾¿×÷');
const HINTED_CHINESE = new Set('àáèéêìíòóùúü');

/** Whether the run's hint puts a character that both faces have into the East Asian one. */
export function hintedEastAsian(
  char: string,
  hint: string | undefined,
  language: string | undefined,
): boolean {
  if (hint !== 'eastAsia') return false;
  const code = char.codePointAt(0) ?? 0;
  if (HINTED_LATIN.has(char)) return true;
  if (code >= 0x2b0 && code <= 0x4ff) return true;
  if (code >= 0x2000 && code <= 0x27bf) return true;
  if (code >= 0xe000 && code <= 0xf8ff) return true;
  if (code >= 0xfb00 && code <= 0xfb1c) return true;
  const script = language && scriptOfLanguage(language);
  if (script !== 'Hans' && script !== 'Hant') return false;
  return HINTED_CHINESE.has(char) || (code >= 0x100 && code <= 0x2af) || (code >= 0x1e00 && code <= 0x1eff);
}

const hasEastAsian = (char: string) => scriptOf(char.codePointAt(0)!)?.slot === 'eastAsia';

export interface ScriptPiece {
  readonly text: string;
  readonly eastAsian: boolean;
}

/** The text cut where it changes between the East Asian face and the others. */
export function eastAsianFontPieces(
  text: string,
  hint: string | undefined,
  language: string | undefined,
): ScriptPiece[] {
  const pieces: { text: string; eastAsian: boolean }[] = [];
  for (const char of text) {
    const last = pieces.at(-1);
    if (last && char > '\u02ff' && /^\p{M}$/u.test(char)) {
      last.text += char;
      continue;
    }
    const eastAsian = hasEastAsian(char) || hintedEastAsian(char, hint, language);
    if (last?.eastAsian === eastAsian) last.text += char;
    else pieces.push({ text: char, eastAsian });
  }
  return pieces;
}

/** Faces that stand in for the usual East Asian ones where they aren't installed. */
const EAST_ASIAN_SUBSTITUTES: Readonly<Record<string, readonly string[]>> = {
  ...families(
    ['ms mincho', 'ms pmincho', 'ｍｓ 明朝', 'ｍｓ ｐ明朝', 'yu mincho', '游明朝'],
    ['Noto Serif CJK JP', 'Noto Serif JP', 'Noto Sans CJK JP', 'Noto Sans JP'],
  ),
  ...families(
    [
      'ms gothic',
      'ms pgothic',
      'ms ui gothic',
      'ｍｓ ゴシック',
      'ｍｓ ｐゴシック',
      'yu gothic',
      '游ゴシック',
      'meiryo',
      'メイリオ',
    ],
    ['Noto Sans CJK JP', 'Noto Sans JP'],
  ),
  ...families(
    ['simsun', '宋体', 'nsimsun', 'fangsong', '仿宋', 'kaiti', '楷体'],
    ['Noto Serif CJK SC', 'Noto Serif SC', 'Noto Sans CJK SC', 'Noto Sans SC'],
  ),
  ...families(
    ['simhei', '黑体', 'microsoft yahei', '微软雅黑', 'dengxian', '等线'],
    ['Noto Sans CJK SC', 'Noto Sans SC'],
  ),
  ...families(
    ['pmingliu', 'mingliu', '新細明體', '細明體', 'dfkai-sb', '標楷體'],
    ['Noto Serif CJK TC', 'Noto Serif TC', 'Noto Sans CJK TC', 'Noto Sans TC'],
  ),
  ...families(['microsoft jhenghei', '微軟正黑體'], ['Noto Sans CJK TC', 'Noto Sans TC']),
  ...families(
    ['batang', '바탕', 'batangche', 'gungsuh'],
    ['Noto Serif CJK KR', 'Noto Serif KR', 'Noto Sans CJK KR', 'Noto Sans KR'],
  ),
  ...families(
    ['malgun gothic', '맑은 고딕', 'gulim', '굴림', 'dotum', '돋움'],
    ['Noto Sans CJK KR', 'Noto Sans KR'],
  ),
};

function families(names: readonly string[], substitutes: readonly string[]) {
  return Object.fromEntries(names.map(name => [name, substitutes]));
}

/** The font of a run's East Asian pieces. */
export function eastAsianFont(font: Font, family: string): Font {
  const own = family.trim().toLowerCase();
  const all = [...(EAST_ASIAN_SUBSTITUTES[own] ?? []), ...(font.fallbackFamilies ?? [])];
  const others = [...new Set(all)].filter(each => each.toLowerCase() !== own);
  const { fallbackFamilies: _, ...rest } = font;
  return { ...rest, family, ...(others.length > 0 && { fallbackFamilies: others }) };
}
