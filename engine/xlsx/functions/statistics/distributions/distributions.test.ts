/*
 * Checks the statistical distributions as formulas, from the parsed text to the result, rather
 * than by calling their functions. Each row pairs a formula with the number, boolean or error it
 * must give, and checkFormulas does the comparing. The first two tests cover ordinary arguments
 * and refused ones, the last two very large counts, where rounding would show first. The tests
 * share no state and can run in any order.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

// Tiny tails are multiplied by a power of ten, so that their digits are compared and not just
// their closeness to 0. The row with three joined BINOM.INV calls reads as 0, 10 and 4.
test('distributions and their inverses', () => {
  checkFormulas([
    ['NORM.DIST(42,40,1.5,TRUE)', 0.908788780274],
    ['NORM.DIST(42,40,1.5,FALSE)', 0.10934004978399575],
    ['NORM.S.DIST(-20,TRUE)*1E+89', 2.75362411861],
    ['NORM.S.INV(0.908789)', 1.33333467304],
    ['NORM.S.INV(1E-20)', -9.2623400898],
    ['NORM.S.INV(0)', '#NUM!'],
    ['NORM.S.INV(0.5)', 0],
    ['LOGNORM.DIST(4,3.5,1.2,TRUE)', 0.0390835557068],
    ['LOGNORM.INV(0.039084,3.5,1.2)', 4.00002521868],
    ['CONFIDENCE.NORM(0.05,2.5,50)', 0.692951912175],
    ['CONFIDENCE.T(0.05,1,50)', 0.284196855496],
    ['ERF(0.745)', 0.707928920096],
    ['ERFC(10)*1E+45', 2.08848758376],
    ['T.DIST(60,1,TRUE)', 0.994695326367],
    ['T.DIST(8,3,FALSE)', 0.000736906520947],
    ['T.DIST.2T(1.959999998,60)', 0.0546449299759],
    // With many degrees of freedom it is the normal distribution.
    ['ABS(T.DIST(1,1E+10,TRUE)-NORM.S.DIST(1,TRUE))<1E-10', true],
    ['T.INV(0.75,2)', 0.816496580928],
    ['T.INV.2T(0.546449,60)', 0.606533075826],
    ['CHISQ.DIST(0,2,FALSE)', 0.5],
    ['CHISQ.DIST(0,1,FALSE)', '#NUM!'],
    ['CHISQ.DIST.RT(18.307,10)', 0.0500005890914],
    ['CHISQ.INV(0.93,1)', 3.28302028676],
    ['F.DIST(15.2069,6,4,TRUE)', 0.990000043003],
    ['F.DIST(15.2069,6,4,FALSE)', 0.00122379170878],
    ['F.INV.RT(0.01,6,4)', 15.2068648612],
    ['POISSON.DIST(2,5,TRUE)', 0.124652019483],
    ['BINOM.DIST(6,10,0.5,FALSE)', 0.205078125],
    ['BINOM.DIST.RANGE(60,0.75,45,50)', 0.523629793472],
    ['BINOM.DIST.RANGE(10,0.5,11)', '#NUM!'],
    ['BINOM.INV(10,0.5,0)&BINOM.INV(10,0.5,1)&BINOM.INV(6,0.5,0.75)', '0104'],
    ['BINOM.INV(1E300,0.5,0.5)', '#NUM!'],
    ['PERCENTRANK({1,2,3},2,45000)', '#NUM!'],
    ['HYPGEOM.DIST(1,4,8,20,TRUE)', 0.465428276574],
    ['HYPGEOM.DIST(5,4,8,20,FALSE)', '#NUM!'],
    ['NEGBINOM.DIST(10,5,0.25,TRUE)', 0.313514058478],
    ['NEGBINOM.DIST(0,3,1,FALSE)', 1],
    ['GAMMA.DIST(10.00001131,9,2,FALSE)', 0.0326391304183],
    ['GAMMA.DIST(0,1,2,FALSE)', 0.5],
    ['GAMMA.INV(0.068094,9,2)', 10.0000111914],
    ['BETA.DIST(2,8,10,TRUE,1,3)', 0.685470581055],
    ['BETA.DIST(0,1,3,FALSE)', 3],
    ['BETA.INV(0.685470581,8,10,1,3)', 1.99999999996],
    ['WEIBULL.DIST(105,20,100,TRUE)', 0.929581390069],
    ['GAMMA(-3.75)', 0.267866128861],
    ['GAMMALN(1234.5)', 7550.55090108],
    ['GAMMALN(4)', 1.79175946923],
  ]);
});

test('samples are compared', () => {
  // The error rows have different reasons: the paired samples differ by exactly 1 everywhere, so
  // their differences have no spread to divide by; 3 is no valid number of tails; and a single
  // cell leaves no degrees of freedom.
  checkFormulas([
    ['T.TEST({3;4;5;8;9;1;2;4;5},{6;19;3;2;14;4;5;17;1},2,1)', 0.19601578493],
    ['T.TEST({3;4;5;8;9;1;2;4;5},{6;19;3;2;14;4;5;17;1},1,3)', 0.10114696168],
    ['T.TEST({1;2;3},{2;3;4},2,1)', '#DIV/0!'],
    ['T.TEST({1;2},{2;4},3,1)', '#NUM!'],
    ['F.TEST({6;7;9;15;21},{20;28;31;38;40})', 0.648317846786],
    ['CHISQ.TEST({58,35;11,25;10,23},{45.35,47.65;17.56,18.44;16.09,16.91})', 0.000308192017008],
    ['CHISQ.TEST(1,1)', '#N/A'],
    ['Z.TEST({3;6;7;8;6;5;4;2;1;9},4)', 0.0905741968514],
  ]);
});

test('chances of counts keep their digits, however many trials there are', () => {
  // So many trials of so small a chance are as good as Poisson's distribution.
  for (const trials of ['1E+12', '1E+15']) {
    // Both distributions have the mean 3, since trials * 3 / trials is 3. Dividing them makes the
    // check relative, so a small chance such as that of 9 events must match in its digits too.
    const same = (count: number, adds: string) =>
      `ABS(BINOM.DIST(${count},${trials},3/${trials},${adds})/POISSON.DIST(${count},3,${adds})-1)<1E-10`;
    // Three counts, each as a single chance and as a sum, make six formulas for each number of
    // trials.
    checkFormulas(
      [0, 3, 9].flatMap(
        count =>
          [
            [same(count, 'FALSE'), true],
            [same(count, 'TRUE'), true],
          ] as const,
      ),
    );
  }
  // These expected values can be worked out by hand: the first is close to exp(-1) / 6, the second
  // to sqrt(2 / (pi * 1E12)), and the third is 8 * 220 / 4845.
  checkFormulas([
    ['BINOM.DIST(3,1E+15,1E-15,FALSE)', 0.06131324019524],
    ['BINOM.DIST(5E+11,1E+12,0.5,FALSE)', 7.978845608027e-7],
    ['HYPGEOM.DIST(1,4,8,20,FALSE)', 0.3632610939112],
  ]);
});

test('shares of very large counts are as exact as those of small ones', () => {
  // Half of an even binomial distribution is what its middle leaves: 0.5 + sqrt(2 / (pi * trials)) / 2.
  checkFormulas([
    ['BINOM.DIST(5E14,1E15,0.5,TRUE)', 0.500000012615663],
    ['BINOM.DIST(5E11,1E12,0.5,TRUE)', 0.50000039894228],
    ['POISSON.DIST(1E9,1E9,TRUE)', 0.500008410438],
    ['CHISQ.DIST(1E9,1E9,TRUE)', 0.50000594708],
    ['GAMMA.DIST(1E7,1E7,1,TRUE)', 0.500042052208],
    ['1E100*GAMMA.DIST(8000,10000,1,TRUE)', 0.00613544850109],
    ['BETA.DIST(0.5,1E6,1E6,TRUE)', 0.5],
  ]);
});
