/*
 * Checks curve fits, moving averages and error bar ranges against results known beforehand. For
 * trendlines, points are computed from a chosen equation and the fit has to return its
 * coefficients. The other expectations are worked out by hand, and numbers near 1e300 show that
 * squares don't overflow on the way.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import type { ErrorBars } from '#charts/model/series.ts';
import { errorRange, spreadOf } from './error-range.ts';
import { fitTrend, movingAverage } from './trend-fit.ts';

const near = (
  actual: readonly number[] | undefined,
  expected: readonly number[] | undefined,
  name: string,
) => {
  // Two missing results have equal lengths and pass; one missing result fails here, before the
  // loop reads it.
  assert.equal(actual?.length, expected?.length, name);
  for (const [index, value] of (expected ?? []).entries()) {
    // The tolerance is relative above 1 and absolute below, so an expected zero can be met too.
    assert.ok(Math.abs(actual![index]! - value) <= 1e-6 * Math.max(Math.abs(value), 1), `${name}: ${actual}`);
  }
};

test('trendlines find the equation from which their points came', () => {
  const xs = [1, 2, 3, 5, 8];
  const years = [2015, 2016, 2018, 2021, 2024, 2026];
  const cases: [
    Parameters<typeof fitTrend>[1]['kind'],
    number,
    readonly number[],
    (x: number) => number,
    number[],
  ][] = [
    ['linear', 2, xs, x => 3 - 2 * x, [3, -2]],
    ['poly', 3, xs, x => 1 + x - 0.5 * x ** 3, [1, 1, 0, -0.5]],
    ['poly', 2, years, x => (x - 2020) ** 2, [2020 ** 2, -4040, 1]],
    ['exp', 2, xs, x => 2 * Math.exp(0.3 * x), [2, 0.3]],
    ['log', 2, xs, x => 4 + 1.5 * Math.log(x), [4, 1.5]],
    ['power', 2, xs, x => 3 * x ** -0.5, [3, -0.5]],
  ];
  // The years average 2020 and lie at most 6 from it, so the fit works with numbers from -1 to 1
  // and then expands back to 2020², -4040 and 1.
  for (const [kind, order, places, curve, coefficients] of cases) {
    const fit = fitTrend(
      places.map(x => ({ x, y: curve(x) })),
      { kind, order },
    )!;
    near(fit.coefficients, coefficients, kind);
    near([fit.rSquared!, fit.at(places[1]!)!], [1, curve(places[1]!)], kind);
  }
  const through = fitTrend(
    [1, 2, 3].map(x => ({ x, y: x + 1 })),
    { kind: 'linear', order: 2, intercept: 0 },
  )!;
  // Through zero the slope is the sum of xy over the sum of x²: (2 + 6 + 12) / (1 + 4 + 9).
  near(through.coefficients, [0, 20 / 14], 'a fixed intercept');
});

test('points that tell no curve have none, however large they are', () => {
  const line = { kind: 'linear', order: 2 } as const;
  assert.equal(fitTrend([{ x: 1, y: 1 }], line), undefined);
  assert.equal(
    fitTrend(
      [1, 2].map(y => ({ x: 4, y })),
      line,
    ),
    undefined,
    'one above the other',
  );
  // One x is 0, which has no logarithm, so the whole fit is refused.
  assert.equal(
    fitTrend(
      [0, 1].map(x => ({ x, y: 1 })),
      { ...line, kind: 'log' },
    ),
    undefined,
  );
  const huge = fitTrend(
    [1, 2, 3].map(x => ({ x, y: x * 1e300 })),
    line,
  );
  // Divided back first, as the tolerance is meant for ordinary sizes.
  near([huge!.at(2)! / 1e300], [2], 'huge');
  // The first point has no full window of two, so the averages start at x = 1 with (2 + 4) / 2.
  assert.deepEqual(
    movingAverage(
      [2, 4, 9].map((y, x) => ({ x, y })),
      2,
    ),
    [
      { x: 1, y: 3 },
      { x: 2, y: 6.5 },
    ],
  );
});

test('error bars reach as far as their amounts say', () => {
  const bars = { direction: 'y', ends: 'both', hasCaps: true, line: {} } as const;
  // The gap is skipped: the mean is 5 and the squared distances 9, 1 and 16 add up to 26, which
  // over 2 gives a deviation of √13.
  const spread = spreadOf([2, 4, undefined, 9]);
  const cases: [Partial<ErrorBars>, readonly number[] | undefined][] = [
    [{ amount: 'fixedVal', value: 1 }, [3, 5]],
    [{ amount: 'fixedVal', value: 1, ends: 'plus' }, [4, 5]],
    [{ amount: 'percentage', value: 50 }, [2, 6]],
    [{ amount: 'stdDev', value: 2 }, [5 - 2 * Math.sqrt(13), 5 + 2 * Math.sqrt(13)]],
    [{ amount: 'stdErr' }, [4 - Math.sqrt(13 / 3), 4 + Math.sqrt(13 / 3)]],
    [{ amount: 'cust', plus: [1, 2, 3] }, [4, 6]],
    [{ amount: 'cust', minus: [0.5] }, [3.5, 4]],
    [{ amount: 'cust' }, undefined],
    [{ amount: 'fixedVal', value: -1 }, undefined],
  ];
  // Each case asks for the point at index 1 with value 4. Custom amounts of 1, 2, 3 thus reach up
  // by 2, and the side not given has length 0; a single amount serves every index.
  for (const [own, range] of cases) {
    near(errorRange({ ...bars, amount: 'cust', ...own }, 1, 4, spread), range, JSON.stringify(own));
  }
  // The square of 1e300 is beyond a double, so this holds only because values are scaled by the
  // largest first.
  assert.ok(Number.isFinite(spreadOf([1e300, -1e300]).deviation));
});
