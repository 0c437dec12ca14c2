/*
 * Checks the pattern engine on two levels. `first` translates a pattern and searches directly,
 * which shows the groups of a match, and the refusals are checked on the translator alone. The
 * later tests go through worksheet formulas, where mistakes and searches that are given up have
 * become error values.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';
import { LinearRegex } from './engine/linear-regex.ts';
import { RegexTranslator } from './translator/regex-translator.ts';

/**
 * The groups of the first match, the whole match in front, or undefined without a match.
 * `translate` must come before `groups` is read, since it does the counting.
 */
function first(pattern: string, text: string): readonly (string | undefined)[] | undefined {
  const translator = new RegexTranslator(pattern);
  return new LinearRegex(translator.translate(false), translator.groups).matcher(text).exec(0)?.groups;
}

// A group that took no part is undefined, one that matched nothing is an empty text. In the first
// case "a" wins over "ab" as the earlier branch, "bcd" follows, and nothing is left for "d*".
test('patterns match what they say', () => {
  const cases: [pattern: string, text: string, groups: (string | undefined)[] | undefined][] = [
    ['(a|ab)(c|bcd)(d*)', 'abcd', ['abcd', 'a', 'bcd', '']],
    ['a+?', 'aaa', ['a']],
    ['(?U)a+', 'aaa', ['a']],
    ['(a)|(b)', 'b', ['b', undefined, 'b']],
    ['a{2,3}', 'aaaa', ['aaa']],
    ['(?i)a|b', 'B', ['B']],
    ['((?i)a)b', 'AB', undefined],
    ['((?i)a)b', 'Ab', ['Ab', 'A']],
    ['(?i)ſ', 'S', ['S']],
    ['[]a]+', 'a]b', ['a]']],
    ['[-a]+[b-]', 'a-b', ['a-b']],
    ['[[:alpha:]]+', '1ab2', ['ab']],
    ['[[:foo:]]+', 'x:f', [':f']],
    ['[a-z&&[^aeiou]]+', 'aebcd', ['bcd']],
    ['[a-e--c]+', 'cab', ['ab']],
    ['\\p{Greek}+', 'abγδ', ['γδ']],
    ['\\p{gc!=L}', 'a1', ['1']],
    ['\\bword\\b', 'a word.', ['word']],
    ['\\b{start}b', 'ab b', ['b']],
    ['(?m)^b$', 'a\nb\nc', ['b']],
    ['(?mR)^b$', 'a\r\nb\r\nc', ['b']],
    ['^b', 'a\nb', undefined],
    ['.\\z', 'a😀', ['😀']],
    ['(?x) a b # comment\n c', 'abc', ['abc']],
    ['\\x{1F600}', '😀', ['😀']],
    ['(?P<year>\\d{4})-(?<month>\\d\\d)', 'on 2024-05', ['2024-05', '2024', '05']],
    ['(a*)*b', 'aab', ['aab', 'aa']],
  ];
  for (const [pattern, text, groups] of cases) assert.deepEqual(first(pattern, text), groups, pattern);
});

test('patterns with mistakes are refused', () => {
  const refused = [
    '*a',
    '(+a)',
    'a|?b',
    '(?i)*',
    'a{2',
    'a{,3}',
    'a{3,2}',
    'a{99999999999}',
    '(?=a)',
    '(?<!a)',
    '\\1',
  ];
  const more = [
    '\\q',
    '\\x{110000}',
    '\\u{D800}',
    '(a',
    '[a',
    'a)',
    '(?<n>a)(?<n>b)',
    '(?<>a)',
    '[z-a]',
    '[\\d-z]',
  ];
  // The last two are too large rather than misspelt. "a{1000}" has size 1000 * 2 + 1 = 2001 and
  // its group 2003, so the outer repetition comes to 1000 * 2004 + 1, far over 50,000. The 5000
  // brackets exceed the depth that the translator allows.
  const names = ['\\p{foo=bar}', '\\p{nothing}', '(?)', '(?ii)', '(?-)', '(a{1000}){1000}', '('.repeat(5000)];
  for (const pattern of [...refused, ...more, ...names]) {
    // `RegexSyntaxError` sets no name of its own and so inherits "Error". A slip in the code such
    // as a TypeError has another name and fails the test.
    assert.throws(
      () => new RegexTranslator(pattern).translate(false),
      { name: 'Error' },
      pattern.slice(0, 40),
    );
  }
});

test('no pattern makes a search long', () => {
  // Nested repetitions can split the letters in a huge number of ways, and the "!" makes all of
  // them fail.
  assert.equal(first('(a+)+$', `${'a'.repeat(20_000)}!`), undefined);
  // This tree has a size of only 2000 * 4 + 1 for the repetition and 1 for "b", so it is accepted,
  // and it is the search that is given up.
  checkFormulas([['REGEXTEST(REPT("a",32767),"(?:a?){2000}b")', '#VALUE!']]);
});

test('worksheets test, extract and replace by patterns', () => {
  checkFormulas([
    ['REGEXTEST("Alice","^al",1)', true],
    ['REGEXTEST("Alice","^al")', false],
    ['REGEXTEST("a","(")', '#VALUE!'],
    ['REGEXEXTRACT("a1b22","\\d+")', '1'],
    ['REGEXEXTRACT("a1b22","\\d+",1)', [['1'], ['22']]],
    ['REGEXEXTRACT("a1b22","([a-z])(\\d)(x)?",2)', [['a', '1', '']]],
    ['REGEXEXTRACT("abc","",1)', [[''], [''], [''], ['']]],
    ['REGEXEXTRACT("abc","x")', '#N/A'],
    ['REGEXREPLACE("abc","","-")', '-a-b-c-'],
    ['REGEXREPLACE("aaa","a*","-")', '-'],
    [`REGEXREPLACE("a1b2","([a-z])(?<n>\\d)","$\{n}$1$$")`, '1a$2b$'],
    ['REGEXREPLACE("a1b2","\\d","$7${x$",-1)', 'a1b${x$'],
    ['REGEXREPLACE("abc","[a-z]","-",5)', 'abc'],
    ['REGEXREPLACE("abc","[a-z]","-",-5)', 'abc'],
  ]);
});
