/*
 * Runs formulas as a user would type them and compares each with the expected number, text, error
 * or array. The first test depends on a small set of cells, the second on constants within the
 * formulas.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

test('numbers in cells and typed values count by their own rules', () => {
  // A2 is the text 7, by its apostrophe, and A4 stays blank. So AVERAGEA(A1:A5) is (3 + 0 + 1 + 5)
  // / 4 = 2.25, while AVERAGE(A2:A3) finds no number.
  const cells = { A1: '3', A2: "'7", A3: 'TRUE', A5: '5' };
  checkFormulas(
    [
      ['AVERAGE("3",5)', 4],
      ['AVERAGE(A2:A3)', '#DIV/0!'],
      ['AVERAGE("x")', '#VALUE!'],
      ['AVERAGEA(A1:A5)', 2.25],
      ['COUNT(A1:A3,"7",TRUE,"x",1/0)', 3],
      ['COUNTA(A1:A5,"")', 5],
      ['COUNTBLANK(A1:A5)', 1],
      ['MAX(A2:A4)', 0],
      ['MAXA(A2:A4)', 1],
      ['MEDIAN(A1:A5,10,1)', 4],
      ['MODE(1,"1",2,3)', '#VALUE!'],
      ['MODE(A4,1,1)', '#VALUE!'],
      ['MODE.MULT({1,2,2,3,3})', [[2], [3]]],
      ['MODE({1,2,3})', '#N/A'],
      ['TRIMMEAN({4,5,6,7,2,3,4,5,1,2,3},0.2)', 34 / 9],
      ['GEOMEAN({4,5,8,7,11,4,3})', 5.476986969656962],
    ],
    { cells },
  );
});

// FREQUENCY answers in the order its limits are given: with {3,1,3} two numbers fall to the first
// 3, one to the 1, none to the repeated 3, and one lies above.
test('places in an order, and how far numbers lie apart', () => {
  checkFormulas([
    ['LARGE({3,5,3,5,4},3)&SMALL({3,5,3,5,4},4)', '45'],
    ['LARGE({1,2},3)', '#NUM!'],
    ['PERCENTILE.INC({1,2,3,4},0.3)', 1.9],
    ['PERCENTILE.EXC({1,2,3,4},0.1)', '#NUM!'],
    ['QUARTILE.EXC({6,7,15,36,39,40,41,42,43,47,49},1)', 15],
    ['PERCENTRANK.INC({1,2,3,4},3)', 0.666],
    ['PERCENTRANK.EXC({1,2,3,4},3)', 0.6],
    ['PERCENTRANK.INC({1,2,3,4},0)', '#N/A'],
    ['PERCENTRANK.INC({1,2,3,4},3,0)', '#NUM!'],
    ['PERCENTRANK.INC(5,5)', 1],
    ['RANK(3,{7,3.5,3.5,1,2,3})', 4],
    ['RANK.AVG(3.5,{7,3.5,3.5,1,2,3},1)', 4.5],
    ['STDEV.S({1345,1301,1368,1322,1310,1370,1318,1350,1303,1299})', 27.46391571984349],
    ['VAR.P({1,2,3,4})', 1.25],
    ['VAR(5)', '#DIV/0!'],
    ['SKEW({3,4,5,2,3,4,5,6,4,7})', 0.3595430714067],
    ['KURT({3,4,5,2,3,4,5,6,4,7})', -0.151799637208],
    ['KURT({1,1,1,1})', '#DIV/0!'],
    ['FREQUENCY({1,2,3,4},{3,1,3})', [[2], [1], [0], [1]]],
    ['PROB({0,1,2,3},{0.2,0.3,0.1,0.4},1,3)', 0.8],
    ['PROB({0,1},{0.2,0.3},1)', '#NUM!'],
    ['AGGREGATE(14,6,{4,#N/A,9},2)', 4],
    ['AGGREGATE(14,6,{4,9})', '#VALUE!'],
    ['SUBTOTAL(12,A1:A3)', '#VALUE!'],
  ]);
});
