/*
 * Runs the FORECAST.ETS functions as formulas and compares them with known results and error
 * values, first for regular series, then for irregular timelines.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

/**
 * Twice the time, so the forecast for 8 is 16.
 */
const line = '{2;4;6;8;10;12},{1;2;3;4;5;6}';
/**
 * A wave of 4 steps and height 5 on a trend of 1 per step: at 25 the sine is 1, which gives 30,
 * and at 27 it is -1, which gives 22.
 */
const season = 'SIN(SEQUENCE(24)*PI()/2)*5+SEQUENCE(24),SEQUENCE(24)';

test('series go on with their trend and season', () => {
  checkFormulas([
    [`ROUND(FORECAST.ETS(8,${line}),6)`, 16],
    [`ROUND(FORECAST.ETS(25,${season}),6)`, 30],
    [`ROUND(FORECAST.ETS(27,${season}),6)`, 22],
    [`FORECAST.ETS.SEASONALITY(${season})`, 4],
    [`FORECAST.ETS(5,${line})`, '#NUM!'],
    [`ROUND(FORECAST.ETS.CONFINT(7,${line}),6)`, 0],
    [`FORECAST.ETS.CONFINT(7,${line},1)`, '#NUM!'],
    [
      'ROUND(FORECAST.ETS.CONFINT(7,{2;5;6;9;10;13},{1;2;3;4;5;6},0.95,0)/FORECAST.ETS.STAT({2;5;6;9;10;13},{1;2;3;4;5;6},7,0),3)',
      1.96,
    ],
  ]);
});

test('timelines may have gaps, months and several values at a time', () => {
  // The ends of January to April and of June: May is missing, and July is step 6.
  const months = 'EOMONTH(DATE(2023,1,1),{0;1;2;3;5})';
  checkFormulas([
    ['ROUND(FORECAST.ETS(6,{1;2;4;5},{1;2;4;5}),6)', 6],
    [`ROUND(FORECAST.ETS(DATE(2023,7,31),{1;2;3;4;6},${months}),6)`, 7],
    ['FORECAST.ETS.STAT({1;2;3},{1;2;2.5},8)', 0.5],
    ['ROUND(FORECAST.ETS(4,{1;1;1;2;3},{1;2;2;3;3},0,1,7),3)', 6.667],
    ['FORECAST.ETS(9,{1;2;3},DATE(2023,{1;2;3},{15;20;15}))', '#NUM!'],
    ['FORECAST.ETS(4,{1;2;3},{1;2;3},,,8)', '#NUM!'],
    ['FORECAST.ETS(4,{1;"a";3},{1;2;3})', '#VALUE!'],
    ['FORECAST.ETS(4,{1;2},{1;2;3})', '#N/A'],
    ['FORECAST.ETS.STAT({3;3;3;3},{1;2;3;4},4)', '#DIV/0!'],
  ]);
});
