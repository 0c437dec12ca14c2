/*
 * Checks the math functions through whole formulas rather than by calling their bodies. The tests
 * hand `checkFormulas` pairs of a formula and the value it must give, where an error is named by
 * its code as text and a matrix is a list of rows. One test also passes cells, since the same
 * value counts differently when typed into a formula and when read from a cell. The pairs favour
 * the edges: negative numbers, units of the other sign, limits and singular matrices.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

test('numbers are rounded by their 15 digits', () => {
  checkFormulas([
    ['ROUNDUP(0.1+0.2,1)', 0.3],
    ['ROUNDDOWN(-2.5,0)', -2],
    ['ROUNDUP(1234,-2)', 1300],
    ['ROUNDDOWN(12,-2)', 0],
    ['ROUNDUP(1E+20,2)', 1e20],
    ['INT(-2.5)', -3],
    ['TRUNC(-8.96,1)', -8.9],
    ['CEILING(-2.5,2)', -2],
    ['CEILING(2.5,-2)', '#NUM!'],
    ['CEILING.MATH(-5.5,2,-1)', -6],
    ['FLOOR(0.3,0.1)', 0.3],
    ['FLOOR.MATH(-5.5,2)', -6],
    ['MROUND(1.3,0.2)', 1.4],
    ['MROUND(5,-2)', '#NUM!'],
    ['MOD(-3,2)', 1],
    ['MOD(3,-2)', -1],
    ['QUOTIENT(-10,3)', -3],
    ['EVEN(-1)', -2],
    ['ODD(1.5)', 3],
    ['ODD(0)', 1],
  ]);
});

test('sums count what is typed and pass over texts in cells', () => {
  // The apostrophe makes A1 a text. Thus SUM(A1,"3",TRUE) is 0+3+1=4, while SUM(A1:A3) takes only
  // the 2, as texts and truth values in cells don't count.
  const cells = { A1: "'5", A2: '2', A3: 'TRUE', B1: '1', B2: '3', B3: '#DIV/0!' };
  checkFormulas(
    [
      ['SUM(A1,"3",TRUE)', 4],
      ['SUM(A1:A3)', 2],
      ['SUM(A1:B3)', '#DIV/0!'],
      ['PRODUCT(A1:B2)', 6],
      ['SUMPRODUCT({1,2},{"a",3})', 6],
      ['SUMPRODUCT(1,"a")', '#VALUE!'],
      ['SUMPRODUCT({1,2},{1;2})', '#VALUE!'],
      ['SUMPRODUCT((A1:A2=2)*B1:B2)', 3],
      ['SUMX2MY2({1,2},{3,4,5})', '#N/A'],
      ['SERIESSUM(2,0,1,{1,1,1})', 7],
    ],
    { cells },
  );
});

test('combinations, numerals and matrices', () => {
  checkFormulas([
    ['COMBIN(10,3)', 120],
    ['COMBIN(5,6)', '#NUM!'],
    ['COMBINA(4,3)', 20],
    ['FACT(170)>FACT(169)', true],
    ['FACTDOUBLE(7)', 105],
    ['GCD(24,36)', 12],
    ['LCM(4,6)', 12],
    ['LCM(SEQUENCE(1000))', '#NUM!'],
    ['MULTINOMIAL(2,3,4)', 1260],
    ['ROMAN(499)&ROMAN(499,1)&ROMAN(499,2)&ROMAN(499,3)&ROMAN(499,4)', 'CDXCIXLDVLIVXDIXVDIVID'],
    ['ROMAN(4000)', '#VALUE!'],
    ['ROMAN(499,FALSE)', 'ID'],
    ['ARABIC("mmxxiv")', 2024],
    ['ARABIC(" -XL ")', -40],
    ['ARABIC("X V")', '#VALUE!'],
    ['BASE(255,16,4)', '00FF'],
    ['DECIMAL("FF",16)', 255],
    ['DECIMAL("2",2)', '#NUM!'],
    ['MMULT({1,2,3;4,5,6},{1,2,3;4,5,6})', '#VALUE!'],
    ['MMULT({1,2;3,4},{5;6})', [[17], [39]]],
    ['MDETERM({0,1;1,0})', -1],
    ['MDETERM({1,2;2,4})', 0],
    ['MINVERSE({1,2;2,4})', '#NUM!'],
    ['MINVERSE(1E+16)', [[1e-16]]],
    [
      'MINVERSE({4,-1;2,0})',
      [
        [0, 0.5],
        [-1, 2],
      ],
    ],
  ]);
});
