/*
 * Checks the text functions through whole formulas, from reading the formula to its result. Each
 * case pairs a formula with what it must give: a value, an error code or the rows of an array.
 * Several calls are often joined with & so that one expected text covers them all. Options after
 * the cases choose the region or the older rules of a workbook, on which some results depend.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

// Characters are counted whole here, so the emoji is one. The long SEARCH must end in #VALUE!
// although its text has the greatest length, and "$&" must be inserted as it stands instead of
// acting as a replacement pattern.
test('texts are cut, found, replaced and joined by characters', () => {
  checkFormulas([
    ['LEN("a😀b")&LEFT("a😀b",2)&RIGHT("a😀b",2)&MID("a😀b",2,1)', '3a😀😀b😀'],
    ['LEFT("abc",-1)', '#VALUE!'],
    ['REPLACE("abcdef",3,2,"-")', 'ab-ef'],
    ['FIND("","abc",4)', '#VALUE!'],
    ['FIND("","")', 1],
    ['FIND("b","a😀b")', 3],
    ['FIND("B","abc")', '#VALUE!'],
    ['SEARCH("B?D","abcd")', 2],
    ['SEARCH("a*b",REPT("a",32767))', '#VALUE!'],
    ['SEARCH("b*d","abcbd")', 2],
    ['SEARCH("~?","a?")', 2],
    ['SUBSTITUTE("aaa","aa","b")', 'ba'],
    ['SUBSTITUTE("a-b-c","-","$&",2)', 'a-b$&c'],
    ['SUBSTITUTE("abc","b","x",2)', 'abc'],
    ['SUBSTITUTE("abc","b","x",0)', '#VALUE!'],
    ['PROPER("o\'neil 2nd élan")', "O'Neil 2Nd Élan"],
    ['TRIM("  a   b ")', 'a b'],
    ['CHAR(128)&CODE("€")&UNICODE("😀")&UNICHAR(228)', '€128128512ä'],
    ['TEXTJOIN({",",";"},TRUE,{"a","b","","c","d"})', 'a,b;c,d'],
    ['CONCAT({1,2;3,4},TRUE)', '1234TRUE'],
    ['REPT("ab",20000)', '#VALUE!'],
    ['ARRAYTOTEXT({"a",1;TRUE,#N/A},1)', '{"a",1;TRUE,#N/A}'],
    ['ENCODEURL("a b/ä!")', 'a%20b%2F%C3%A4%21'],
  ]);
});

// The emoji takes places 2 and 3 here, so b stands at 4 and REPLACE needs a length of 2 to remove
// it.
test('in workbooks of older rules an emoji counts as two characters', () => {
  checkFormulas(
    [
      ['LEN("a😀b")&RIGHT("a😀b",3)&MID("a😀b",4,1)&REPLACE("a😀b",2,2,"-")', '4😀bba-b'],
      ['FIND("b","a😀b")&SEARCH("B","a😀b",3)&SEARCH("b*","a😀b")', '444'],
    ],
    { olderRules: true },
  );
});

// A match that is missing gives #N/A, the text named for that case, or the end of the text with
// match_end. The short second row of TEXTSPLIT is filled with #N/A.
test('texts are split at delimiters', () => {
  checkFormulas([
    ['TEXTBEFORE("a-b-c","-",2)', 'a-b'],
    ['TEXTBEFORE("aaa","aa",-1)', ''],
    ['TEXTAFTER("a-b-c",{"-"},-1)', 'c'],
    ['TEXTAFTER("aXb","x",,1)', 'b'],
    ['TEXTAFTER("ab","x")', '#N/A'],
    ['TEXTAFTER("ab","x",,,1)', ''],
    ['TEXTAFTER("ab","x",,,,"none")', 'none'],
    ['TEXTBEFORE("abc","")&TEXTBEFORE("abc","",-1)', 'abc'],
    [
      'TEXTSPLIT("a,b;c",",",";")',
      [
        ['a', 'b'],
        ['c', '#N/A'],
      ],
    ],
    ['TEXTSPLIT("a,,b",",",,TRUE)', [['a', 'b']]],
    ['TEXTSPLIT("a","")', '#VALUE!'],
  ]);
});

// An empty text is an error for VALUE, but a blank one is 0 for NUMBERVALUE.
test('numbers become texts and texts numbers as the region writes them', () => {
  checkFormulas([
    ['FIXED(1234.567)&FIXED(-1234.567,1,TRUE)&FIXED(1234.5,-2)', '1,234.57-1234.61,200'],
    ['DOLLAR(-1234.567)', '($1,234.57)'],
    ['VALUE("$1,000")', 1000],
    ['VALUE(TRUE)', '#VALUE!'],
    ['VALUE(Z1)', 0],
    ['VALUE("")', '#VALUE!'],
    ['NUMBERVALUE("1.234,5",",",".")', 1234.5],
    ['NUMBERVALUE("1,5.3")', 15.3],
    ['NUMBERVALUE("1.5,3")', '#VALUE!'],
    ['NUMBERVALUE("50%%")', 0.005],
    ['NUMBERVALUE(" ")', 0],
    ['BAHTTEXT(0)', 'ศูนย์บาทถ้วน'],
    ['BAHTTEXT(-21.5)', 'ลบยี่สิบเอ็ดบาทห้าสิบสตางค์'],
    ['BAHTTEXT(0.25)', 'ยี่สิบห้าสตางค์'],
    ['BAHTTEXT(1000000000000)', 'หนึ่งล้านล้านบาทถ้วน'],
  ]);
  // In German the points and commas change places, also in numbers that & turns into text, and a
  // negative amount has a minus instead of parentheses.
  const german = [
    ['FIXED(1234.567)&" "&NUMBERVALUE("1.234,5")&" "&VALUE("1,5")', '1.234,57 1234,5 1,5'],
    ['DOLLAR(1234.5)&DOLLAR(-5)', '1.234,50 €-5,00 €'],
  ] as const;
  checkFormulas(german, { locale: 'de-DE' });
});

// In Japanese a wide character counts 2 and a narrow one 1. A cut through a wide one leaves a
// space for its half: MIDB from 2 over 4 gives a space, い and a space.
test('bytes count where writing has two widths', () => {
  checkFormulas(
    [
      ['LENB("aあｱ")', 4],
      ['LEFTB("aあ",2)', 'a '],
      ['MIDB("あいう",2,4)', ' い '],
      ['RIGHTB("あい",3)', ' い'],
      ['FINDB("い","あい")', 3],
      ['SEARCHB("?う","あいう")', 3],
      ['ASC("ＡガＢ　①")', 'AｶﾞB ①'],
      ['DBCS("Aｶﾞ")', 'Ａガ'],
    ],
    { locale: 'ja-JP' },
  );
  // Without that region each character counts 1, and ASC leaves wide letters as they are.
  checkFormulas([['LENB("aあｱ")&FINDB("い","あい")&ASC("Ａ")', '32Ａ']]);
});
