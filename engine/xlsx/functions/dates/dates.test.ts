/*
 * Runs formulas as text through checkFormulas and compares each with the value beside it, where an
 * error is written as its text. The cases cover building and shifting dates, week numbers, working
 * days and year fractions, mostly at the edges where a rule changes. Differences such as
 * EDATE(...)-DATE(...) expect 0, so that the case states a date and not a bare serial.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

test('dates are put together, shifted and counted in weeks', () => {
  checkFormulas([
    ['DATE(2024,14,1)', 45_689],
    ['DATE(108,1,2)', 39_449],
    ['DATE(1900,2,29)', 60],
    ['TIME(27,0,0)', 0.125],
    ['HOUR(0.9999999)', 0],
    ['SECOND("16:48:18")', 18],
    ['DATEVALUE("12/31/2024")', 45_657],
    ['DATEVALUE("12.5")', '#VALUE!'],
    ['TIMEVALUE("6:00 PM")', 0.75],
    ['EDATE(DATE(2023,1,31),1)-DATE(2023,2,28)', 0],
    ['EOMONTH(DATE(2024,1,15),1)-DATE(2024,2,29)', 0],
    ['WEEKDAY(1)', 1],
    ['WEEKDAY(DATE(2024,6,1),16)', 1],
    ['WEEKDAY(1,4)', '#NUM!'],
    ['WEEKNUM(DATE(2024,1,7))', 2],
    ['WEEKNUM(DATE(2021,1,3),21)', 53],
    ['ISOWEEKNUM(1)', 52],
    ['DATEDIF(DATE(2023,1,31),DATE(2023,3,1),"md")', -2],
    ['DATEDIF(DATE(2024,2,29),DATE(2025,2,28),"YD")', 365],
    ['DATEDIF(DATE(2020,5,20),DATE(2024,5,19),"Y")', 3],
    ['DATEDIF(2,1,"D")', '#NUM!'],
  ]);
  // With the 1904 system, serial 0 is a Friday, hence 6, and its ISO week is the 53rd of 1903, a
  // year before the system begins.
  checkFormulas([['DATE(2024,1,1)&" "&WEEKDAY(0)&" "&ISOWEEKNUM(0)', '43830 6 53']], { date1904: true });
});

test('working days pass over weekends and holidays', () => {
  // January 2024 starts on a Monday: four weeks give 20 working days and the 29th to 31st three
  // more. Of the holidays on the 1st and 6th, the Saturday takes nothing away, which leaves 22.
  checkFormulas([
    ['NETWORKDAYS(DATE(2024,1,1),DATE(2024,1,31))', 23],
    ['NETWORKDAYS(DATE(2024,1,31),DATE(2024,1,1))', -23],
    ['NETWORKDAYS(DATE(2024,1,1),DATE(2024,1,31),DATE(2024,1,{1,6}))', 22],
    ['NETWORKDAYS.INTL(DATE(2024,1,1),DATE(2024,1,31),"0000011")', 23],
    ['NETWORKDAYS.INTL(DATE(2024,1,1),DATE(2024,1,31),11)', 27],
    ['NETWORKDAYS.INTL(1,2,"1111111")', '#VALUE!'],
    ['NETWORKDAYS.INTL(1,2,8)', '#NUM!'],
    ['WORKDAY(DATE(2024,1,6),0)-DATE(2024,1,6)', 0],
    ['WORKDAY(DATE(2024,1,5),1)-DATE(2024,1,8)', 0],
    ['WORKDAY(DATE(2024,1,8),-1)-DATE(2024,1,5)', 0],
    ['WORKDAY(DATE(2024,1,5),1,DATE(2024,1,{8,9}))-DATE(2024,1,10)', 0],
    ['WORKDAY(DATE(2024,1,1),260000)-DATE(2024,1,1)', 364_000],
  ]);
});

test('parts of a year follow the basis', () => {
  // Expected values are kept as fractions to show the days and the year length that each basis
  // uses; 1826 / 5 is the mean of the years 2010 to 2014.
  checkFormulas([
    ['DAYS360(DATE(2011,1,30),DATE(2011,2,1))', 1],
    ['DAYS360(DATE(2011,1,31),DATE(2011,2,28),TRUE)', 28],
    ['YEARFRAC(DATE(2012,1,1),DATE(2012,7,30))', 209 / 360],
    ['YEARFRAC(DATE(2012,7,30),DATE(2012,1,1),1)', 211 / 366],
    ['YEARFRAC(DATE(2023,2,28),DATE(2023,3,31))', 31 / 360],
    ['YEARFRAC(DATE(2012,1,1),DATE(2012,7,30),3)', 211 / 365],
    ['YEARFRAC(DATE(2010,1,1),DATE(2014,7,1),1)', 1642 / (1826 / 5)],
    ['YEARFRAC(1,2,5)', '#NUM!'],
  ]);
});
