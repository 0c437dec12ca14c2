/*
 * Checks the engineering functions through whole formulas, the way a cell would hold them, and not
 * by calling their bodies. Each test hands checkFormulas a list of pairs: a formula without its
 * equals sign, then the expected text, number or error code. The tests share no state and can run
 * in any order.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

// Negative numbers are written in ten digits as a two's complement: -1 is all ones, -512 is the
// lowest binary value and 512 is already too large. In the same way FFFFFFFF5B lies 165 below the
// wrap to zero.
test('numbers go to other bases and back', () => {
  checkFormulas([
    ['DEC2BIN(-1)', '1111111111'],
    ['DEC2BIN(512)', '#NUM!'],
    ['DEC2BIN(-512)', '1000000000'],
    ['DEC2BIN(5,8)', '00000101'],
    ['DEC2HEX(255,1)', '#NUM!'],
    ['DEC2OCT(8,0)', '#NUM!'],
    ['DEC2BIN(TRUE)', '#VALUE!'],
    ['HEX2DEC("FFFFFFFF5B")', -165],
    ['HEX2BIN("FFFFFFFFFF")', '1111111111'],
    ['BIN2HEX("1110",4)', '000E'],
    ['OCT2DEC("8")', '#NUM!'],
    ['BITXOR(5,3)&BITLSHIFT(4,2)&BITRSHIFT(13,2)', '6163'],
    ['BITAND(281474976710655,1)', 1],
    ['BITOR(-1,1)', '#NUM!'],
  ]);
});

// Covers prefixes, powers, different kinds and spelling: "KM" fails because names are
// case-sensitive, and 0.1 °C must come back unchanged.
test('amounts in other units', () => {
  checkFormulas([
    ['CONVERT(1,"lbm","kg")', 0.45359237],
    ['CONVERT(68,"F","C")', 20],
    ['CONVERT(0.1,"C","C")', 0.1],
    ['CONVERT(2.5,"ft","sec")', '#N/A'],
    ['CONVERT(1,"km^2","m2")', 1e6],
    ['CONVERT(1,"km3","l")', 1e12],
    ['CONVERT(1,"Mibyte","bit")', 8_388_608],
    ['CONVERT(1,"day","hr")', 24],
    ['CONVERT(6,"tsp","tbs")', 2],
    ['CONVERT(1,"uk_acre","us_acre")', 0.999996000004],
    ['CONVERT(1,"mph","m/s")', 0.44704],
    ['CONVERT(1,"KM","m")', '#N/A'],
  ]);
});

// Results that pass through sines or powers are rounded to nine places, the exact ones are
// compared as texts.
test('complex numbers are texts', () => {
  checkFormulas([
    ['COMPLEX(3,-1)', '3-i'],
    ['COMPLEX(0,2,"j")', '2j'],
    ['COMPLEX(3,4,"k")', '#VALUE!'],
    ['IMREAL("1e-3+2i")&"|"&IMAGINARY("-j")', '0.001|-1'],
    ['IMABS("3+4k")', '#NUM!'],
    ['IMSUM("3+4i","5-3i",1)', '9+i'],
    ['IMSUM("i","j")', '#VALUE!'],
    ['IMPRODUCT("3+4i","5-3i")', '27+11i'],
    ['IMDIV("-238+240i","10+24i")', '5+12i'],
    ['IMDIV("1",0)', '#NUM!'],
    ['IMARGUMENT(0)', '#DIV/0!'],
    ['IMCONJUGATE("3+4i")', '3-4i'],
    ['ROUND(IMREAL(IMSIN("3+4i")),9)', 3.853738038],
    ['ROUND(IMAGINARY(IMTAN("3+4i")),9)', 0.999355987],
    ['ROUND(IMREAL(IMSECH("3+4i")),9)', -0.065294028],
    ['ROUND(IMAGINARY(IMLOG2("3+4i")),9)', 1.337804212],
    ['ROUND(IMREAL(IMPOWER("2+3i",3)),9)', -46],
  ]);
});

// The arguments run from 0.01 to 3,000,000, and one result is as small as 6e-40.
test('Bessel functions keep their digits in each range', () => {
  checkFormulas([
    ['BESSELI(1.5,1)', 0.98166642857791],
    ['BESSELI(2.5,3)', 0.47437040877804],
    ['BESSELI(40,2)', 1.4159404985257e16],
    ['BESSELI(0.01,0)', 1.0000250001563],
    ['BESSELJ(1.5,1)', 0.5579365079101],
    ['BESSELJ(2.5,3)', 0.21660039103911],
    ['BESSELJ(40,2)', -0.001064974682358],
    ['BESSELJ(0.01,0)', 0.99997500015625],
    ['BESSELJ(0.1,18)', 5.9574706795567e-40],
    ['BESSELK(1.5,1)', 0.27738780045684],
    ['BESSELK(2.5,3)', 0.26822714639345],
    ['BESSELK(40,2)', 8.8177176978426e-19],
    ['BESSELK(0.01,0)', 4.7212447301611],
    ['BESSELY(1.5,1)', -0.41230862697391],
    ['BESSELY(2.5,3)', -0.75605549675367],
    ['BESSELY(40,2)', -0.12622609234934],
    ['BESSELY(0.01,0)', -3.0054556370836],
    ['BESSELJ(3000000,1)', -0.00044177834435523],
    ['BESSELY(0,1)', '#NUM!'],
  ]);
});
