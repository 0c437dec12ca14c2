// What each worksheet function gives, in a few words: shown while its name or its arguments are typed.
import { tr } from '#types/tr.ts';

/**
 * Maps each worksheet function to a short English phrase and translates the phrase when it is
 * asked for. The text holds one function per line: what stands before the first space is the key,
 * and the rest is the phrase, so "GESTEP 1 when a number reaches a step, else 0" is cut right
 * after GESTEP. The map is built once at import; purposeOf searches it and passes the phrase to
 * tr. Each line needs that space, since a bare "PI" would be stored under "P". Of two lines with
 * the same name, the later one would win.
 */
const purposes = `
ABS The size of a number, without its sign
ACCRINT Interest of a security that pays periodically, so far
ACCRINTM Interest of a security that pays at maturity
ACOS The angle whose cosine is a number
ACOSH The inverse hyperbolic cosine
ACOT The angle whose cotangent is a number
ACOTH The inverse hyperbolic cotangent
ADDRESS The address of a cell as text
AGGREGATE A total that can pass over hidden rows and errors
AMORDEGRC Declining depreciation of a period, as in France
AMORLINC Linear depreciation of a period, as in France
AND TRUE when all conditions are true
ARABIC The number that a Roman numeral stands for
AREAS How many areas a reference has
ARRAYTOTEXT All values of an array in one text
ASC Wide letters and kana made narrow
ASIN The angle whose sine is a number
ASINH The inverse hyperbolic sine
ATAN The angle whose tangent is a number
ATAN2 The angle of a point, seen from the origin
ATANH The inverse hyperbolic tangent
AVEDEV The mean distance of numbers from their mean
AVERAGE The mean of numbers
AVERAGEA The mean of values; texts count as 0
AVERAGEIF The mean of cells that meet a condition
AVERAGEIFS The mean of cells that meet several conditions
BAHTTEXT An amount in Thai words
BASE A number in another base, as text
BESSELI The modified Bessel function In
BESSELJ The Bessel function Jn
BESSELK The modified Bessel function Kn
BESSELY The Bessel function Yn
BETA.DIST The beta distribution
BETA.INV The value below which lies a share of a beta distribution
BETADIST The cumulative beta distribution
BETAINV The value below which lies a share of a beta distribution
BIN2DEC A binary number as a decimal one
BIN2HEX A binary number as a hexadecimal one
BIN2OCT A binary number as an octal one
BINOM.DIST The chance of a number of successes in trials
BINOM.DIST.RANGE The chance that successes lie in a range
BINOM.INV The fewest successes that reach a share
BINOMDIST The chance of a number of successes in trials
BITAND The bits that two numbers share
BITLSHIFT A number with its bits moved to the left
BITOR The bits of either of two numbers
BITRSHIFT A number with its bits moved to the right
BITXOR The bits in which two numbers differ
BYCOL What a function gives for each column
BYROW What a function gives for each row
CEILING A number rounded up to a multiple
CEILING.MATH A number rounded up to a multiple
CEILING.PRECISE A number rounded up to a multiple, whatever its sign
CELL What is known of a cell: its format, place or content
CHAR The character with a code
CHIDIST The share of a chi-square distribution above a value
CHIINV The value above which lies a share of a chi-square distribution
CHISQ.DIST The chi-square distribution
CHISQ.DIST.RT The share of a chi-square distribution above a value
CHISQ.INV The value below which lies a share of a chi-square distribution
CHISQ.INV.RT The value above which lies a share of a chi-square distribution
CHISQ.TEST How likely observed counts are beside expected ones
CHITEST How likely observed counts are beside expected ones
CHOOSE The value at a place in a list
CHOOSECOLS Some columns of an array
CHOOSEROWS Some rows of an array
CLEAN A text without control characters
CODE The code of a text's first character
COLUMN The number of a column
COLUMNS How many columns a range has
COMBIN In how many ways things can be chosen
COMBINA In how many ways things can be chosen with repetition
COMPLEX A complex number of its two parts
CONCAT Texts and ranges joined
CONCATENATE Texts joined
CONFIDENCE Half the width of a mean's confidence interval
CONFIDENCE.NORM Half the width of a mean's confidence interval
CONFIDENCE.T Half the width of a mean's confidence interval, by Student's t
CONVERT An amount in another unit
CORREL How closely two lists of numbers go together
COS The cosine of an angle
COSH The hyperbolic cosine
COT The cotangent of an angle
COTH The hyperbolic cotangent
COUNT How many cells hold numbers
COUNTA How many cells aren't empty
COUNTBLANK How many cells are empty
COUNTIF How many cells meet a condition
COUNTIFS How many cells meet several conditions
COUPDAYBS Days from the last coupon to the settlement
COUPDAYS Days in the coupon period of the settlement
COUPDAYSNC Days from the settlement to the next coupon
COUPNCD The next coupon date after the settlement
COUPNUM Coupons between settlement and maturity
COUPPCD The last coupon date before the settlement
COVAR How two lists of numbers vary together
COVARIANCE.P How two lists of numbers vary together
COVARIANCE.S How two samples vary together
CRITBINOM The fewest successes that reach a share
CSC The cosecant of an angle
CSCH The hyperbolic cosecant
CUMIPMT Interest paid on a loan between two periods
CUMPRINC What is paid back of a loan between two periods
DATE A date of its year, month and day
DATEDIF Whole days, months or years between two dates
DATEVALUE The date that a text stands for
DAVERAGE The mean of a field of chosen records
DAY The day of a date, from 1 to 31
DAYS The days between two dates
DAYS360 The days between two dates in years of 360 days
DB Depreciation of a period by a fixed share
DBCS Narrow letters and kana made wide
DCOUNT How many chosen records hold a number
DCOUNTA How many chosen records hold something
DDB Depreciation of a period by a doubled share
DEC2BIN A decimal number as a binary one
DEC2HEX A decimal number as a hexadecimal one
DEC2OCT A decimal number as an octal one
DECIMAL The number that a text of another base stands for
DEGREES An angle in degrees
DELTA 1 when two numbers are equal, else 0
DEVSQ The sum of squared distances from the mean
DGET The field of the only record that is chosen
DISC The discount rate of a security
DMAX The largest value of chosen records
DMIN The smallest value of chosen records
DOLLAR An amount of money as text
DOLLARDE A price in fractions as a decimal number
DOLLARFR A decimal price in fractions
DPRODUCT The product of a field of chosen records
DROP An array without its first or last rows and columns
DSTDEV The standard deviation of chosen records as a sample
DSTDEVP The standard deviation of chosen records
DSUM The sum of a field of chosen records
DURATION The mean time until a security's payments
DVAR The variance of chosen records as a sample
DVARP The variance of chosen records
EDATE The same day some months before or after
EFFECT The yearly rate that a nominal one comes to
ENCODEURL A text as it stands in a web address
EOMONTH The last day of a month before or after
ERF The error function
ERF.PRECISE The error function
ERFC The complementary error function
ERFC.PRECISE The complementary error function
ERROR.TYPE The number of an error
EUROCONVERT An amount in another currency of the euro area
EVEN A number rounded away from zero to an even one
EXACT Whether two texts are the same, letter for letter
EXP e raised to a power
EXPAND An array enlarged to some rows and columns
EXPON.DIST The exponential distribution
EXPONDIST The exponential distribution
F.DIST The F distribution
F.DIST.RT The share of an F distribution above a value
F.INV The value below which lies a share of an F distribution
F.INV.RT The value above which lies a share of an F distribution
F.TEST How likely two samples vary alike
FACT The factorial of a number
FACTDOUBLE The double factorial of a number
FALSE The truth value FALSE
FDIST The share of an F distribution above a value
FIELDVALUE A field of a value that has several
FILTER The rows or columns that meet a condition
FIND Where a text stands in another; capitals count
FINDB Where a text stands in another, in bytes
FINV The value above which lies a share of an F distribution
FISHER The Fisher transformation
FISHERINV The inverse of the Fisher transformation
FIXED A number as text with fixed decimals
FLOOR A number rounded down to a multiple
FLOOR.MATH A number rounded down to a multiple
FLOOR.PRECISE A number rounded down to a multiple, whatever its sign
FORECAST A value on the line through known ones
FORECAST.ETS A future value of a series with trend and season
FORECAST.ETS.CONFINT How far a forecast may be off
FORECAST.ETS.SEASONALITY The length of a series' season
FORECAST.ETS.STAT A statistic of a forecast
FORECAST.LINEAR A value on the line through known ones
FORMULATEXT A cell's formula as text
FREQUENCY How many values fall into each range
FTEST How likely two samples vary alike
FV What savings or a loan come to
FVSCHEDULE What an amount comes to at changing rates
GAMMA The gamma function
GAMMA.DIST The gamma distribution
GAMMA.INV The value below which lies a share of a gamma distribution
GAMMADIST The gamma distribution
GAMMAINV The value below which lies a share of a gamma distribution
GAMMALN The logarithm of the gamma function
GAMMALN.PRECISE The logarithm of the gamma function
GAUSS The share of a normal distribution between 0 and a value
GCD The greatest common divisor
GEOMEAN The geometric mean
GESTEP 1 when a number reaches a step, else 0
GETPIVOTDATA A value that a PivotTable shows
GROUPBY Totals for each group of rows
GROWTH Values on the exponential curve through known ones
HARMEAN The harmonic mean
HEX2BIN A hexadecimal number as a binary one
HEX2DEC A hexadecimal number as a decimal one
HEX2OCT A hexadecimal number as an octal one
HLOOKUP Finds a value in a table's first row and gives one below it
HOUR The hour of a time, from 0 to 23
HSTACK Arrays joined side by side
HYPERLINK A link to a document, page or cell
HYPGEOM.DIST The chance of finds in a sample that isn't put back
HYPGEOMDIST The chance of finds in a sample that isn't put back
IF One value when a condition is true, another when not
IFERROR A value, or another one in place of an error
IFNA A value, or another one in place of #N/A
IFS The value of the first condition that is true
IMABS The size of a complex number
IMAGINARY The imaginary part of a complex number
IMARGUMENT The angle of a complex number
IMCONJUGATE The conjugate of a complex number
IMCOS The cosine of a complex number
IMCOSH The hyperbolic cosine of a complex number
IMCOT The cotangent of a complex number
IMCSC The cosecant of a complex number
IMCSCH The hyperbolic cosecant of a complex number
IMDIV One complex number over another
IMEXP e raised to a complex number
IMLN The natural logarithm of a complex number
IMLOG10 The common logarithm of a complex number
IMLOG2 The binary logarithm of a complex number
IMPOWER A complex number raised to a power
IMPRODUCT The product of complex numbers
IMREAL The real part of a complex number
IMSEC The secant of a complex number
IMSECH The hyperbolic secant of a complex number
IMSIN The sine of a complex number
IMSINH The hyperbolic sine of a complex number
IMSQRT The square root of a complex number
IMSUB The difference of two complex numbers
IMSUM The sum of complex numbers
IMTAN The tangent of a complex number
INDEX The cell at a row and column of a range
INDIRECT The cells that a text names
INFO What is known of the workbook's surroundings
INT A number rounded down to a whole one
INTERCEPT Where the line through known points meets the axis
INTRATE The interest rate of a security that pays at maturity
IPMT The interest in a payment on a loan
IRR The rate that a series of payments earns
ISBLANK Whether a cell is empty
ISERR Whether a value is an error other than #N/A
ISERROR Whether a value is an error
ISEVEN Whether a number is even
ISFORMULA Whether a cell holds a formula
ISLOGICAL Whether a value is TRUE or FALSE
ISNA Whether a value is #N/A
ISNONTEXT Whether a value is anything but text
ISNUMBER Whether a value is a number
ISO.CEILING A number rounded up to a multiple, whatever its sign
ISODD Whether a number is odd
ISOMITTED Whether an argument of a LAMBDA was left out
ISOWEEKNUM The week of a date by ISO 8601
ISPMT The interest in a payment with equal instalments
ISREF Whether a value is a reference
ISTEXT Whether a value is text
KURT How much of a distribution lies in its tails
LAMBDA A function of your own
LARGE The k-th largest number
LCM The least common multiple
LEFT The first characters of a text
LEFTB The first bytes of a text
LEN How many characters a text has
LENB How many bytes a text has
LET Names for values, to use them in a calculation
LINEST The coefficients of the line through known points
LN The natural logarithm
LOG A logarithm to any base
LOG10 The common logarithm
LOGEST The coefficients of the exponential curve through known points
LOGINV The value below which lies a share of a lognormal distribution
LOGNORM.DIST The lognormal distribution
LOGNORM.INV The value below which lies a share of a lognormal distribution
LOGNORMDIST The cumulative lognormal distribution
LOOKUP Finds a value in a sorted list and gives its partner
LOWER A text in small letters
MAKEARRAY An array calculated from row and column numbers
MAP What a function gives for each value
MATCH The place of a value in a list
MAX The largest number
MAXA The largest value; texts count as 0
MAXIFS The largest number whose cells meet conditions
MDETERM The determinant of a matrix
MDURATION How much a security's price changes with its yield
MEDIAN The number in the middle
MID Characters from the middle of a text
MIDB Bytes from the middle of a text
MIN The smallest number
MINA The smallest value; texts count as 0
MINIFS The smallest number whose cells meet conditions
MINUTE The minute of a time, from 0 to 59
MINVERSE The inverse of a matrix
MIRR The rate of payments that are financed and reinvested
MMULT The product of two matrices
MOD The rest of a division
MODE The number that comes most often
MODE.MULT The numbers that come most often
MODE.SNGL The number that comes most often
MONTH The month of a date, from 1 to 12
MROUND A number rounded to the nearest multiple
MULTINOMIAL The multinomial coefficient of numbers
MUNIT The identity matrix
N A value as a number
NA The error #N/A
NEGBINOM.DIST The chance of failures before some successes
NEGBINOMDIST The chance of failures before some successes
NETWORKDAYS Working days between two dates
NETWORKDAYS.INTL Working days between two dates, with weekends of your own
NOMINAL The nominal rate behind a yearly one
NORM.DIST The normal distribution
NORM.INV The value below which lies a share of a normal distribution
NORM.S.DIST The standard normal distribution
NORM.S.INV The value below which lies a share of the standard normal distribution
NORMDIST The normal distribution
NORMINV The value below which lies a share of a normal distribution
NORMSDIST The cumulative standard normal distribution
NORMSINV The value below which lies a share of the standard normal distribution
NOT TRUE for FALSE and FALSE for TRUE
NOW The current date and time
NPER How many payments a loan or savings need
NPV What future payments are worth today
NUMBERVALUE The number of a text with separators of your own
OCT2BIN An octal number as a binary one
OCT2DEC An octal number as a decimal one
OCT2HEX An octal number as a hexadecimal one
ODD A number rounded away from zero to an odd one
ODDFPRICE The price of a security with an odd first period
ODDFYIELD The yield of a security with an odd first period
ODDLPRICE The price of a security with an odd last period
ODDLYIELD The yield of a security with an odd last period
OFFSET A range some rows and columns away from another
OR TRUE when any condition is true
PDURATION How many periods an investment needs to reach a value
PEARSON How closely two lists of numbers go together
PERCENTILE The value below which lies a share of numbers
PERCENTILE.EXC The value below which lies a share of numbers, ends left out
PERCENTILE.INC The value below which lies a share of numbers
PERCENTOF The share of a part in a whole
PERCENTRANK The share of numbers that lie below a value
PERCENTRANK.EXC The share of numbers that lie below a value, ends left out
PERCENTRANK.INC The share of numbers that lie below a value
PERMUT In how many orders things can be chosen
PERMUTATIONA In how many orders things can be chosen with repetition
PHI The density of the standard normal distribution
PHONETIC How Japanese text is read
PI The number pi
PIVOTBY Totals for each pair of row and column groups
PMT The payment for a loan with equal payments
POISSON The chance of a number of events
POISSON.DIST The chance of a number of events
POWER A number raised to a power
PPMT What a payment pays back of a loan
PRICE The price of a security that pays periodically
PRICEDISC The price of a discounted security
PRICEMAT The price of a security that pays at maturity
PROB The chance that values lie in a range
PRODUCT The product of numbers
PROPER A text with capital initials
PV What equal payments are worth today
QUARTILE A quartile of numbers
QUARTILE.EXC A quartile of numbers, ends left out
QUARTILE.INC A quartile of numbers
QUOTIENT The whole part of a division
RADIANS An angle in radians
RAND A random number from 0 to 1
RANDARRAY An array of random numbers
RANDBETWEEN A random whole number between two others
RANK The place of a number in a list
RANK.AVG The place of a number in a list; equal ones share the mean
RANK.EQ The place of a number in a list; equal ones share the best
RATE The interest rate of a loan or savings
RECEIVED What a security pays at maturity
REDUCE One value, carried through an array by a function
REGEXEXTRACT The parts of a text that match a pattern
REGEXREPLACE A text with the matches of a pattern replaced
REGEXTEST Whether a text matches a pattern
REPLACE A text with some characters replaced by their place
REPLACEB A text with some bytes replaced by their place
REPT A text repeated
RIGHT The last characters of a text
RIGHTB The last bytes of a text
ROMAN A number as a Roman numeral
ROUND A number rounded to some decimals
ROUNDDOWN A number rounded toward zero
ROUNDUP A number rounded away from zero
ROW The number of a row
ROWS How many rows a range has
RRI The rate at which an amount grows to another
RSQ How much of a value's variation a line explains
SCAN All values on the way of one carried through an array
SEARCH Where a text stands in another, with ? and * for any
SEARCHB Where a text stands in another, in bytes, with ? and * for any
SEC The secant of an angle
SECH The hyperbolic secant
SECOND The second of a time, from 0 to 59
SEQUENCE Numbers one after the other
SERIESSUM The sum of a power series
SHEET The number of a sheet
SHEETS How many sheets there are
SIGN 1, 0 or -1 by the sign of a number
SIN The sine of an angle
SINH The hyperbolic sine
SKEW How lopsided a sample is
SKEW.P How lopsided numbers are distributed
SLN Depreciation of a period in equal amounts
SLOPE The slope of the line through known points
SMALL The k-th smallest number
SORT The rows or columns in order
SORTBY The rows or columns in the order of other values
SQRT The square root
SQRTPI The square root of a number times pi
STANDARDIZE How many deviations a value lies from the mean
STDEV The standard deviation of a sample
STDEV.P The standard deviation of numbers
STDEV.S The standard deviation of a sample
STDEVA The standard deviation of a sample; texts count as 0
STDEVP The standard deviation of numbers
STDEVPA The standard deviation of values; texts count as 0
STEYX How far points lie from the line through them
SUBSTITUTE A text with one part replaced by another
SUBTOTAL A total that passes over filtered rows and other subtotals
SUM The sum of numbers
SUMIF The sum of cells that meet a condition
SUMIFS The sum of cells that meet several conditions
SUMPRODUCT The sum of products of arrays
SUMSQ The sum of squares
SUMX2MY2 The sum of differences of squares
SUMX2PY2 The sum of sums of squares
SUMXMY2 The sum of squared differences
SWITCH The result that belongs to a value
SYD Depreciation of a period by the sum of the years
T A value when it is text, else nothing
T.DIST Student's t distribution
T.DIST.2T The share of Student's t distribution in both tails
T.DIST.RT The share of Student's t distribution above a value
T.INV The value below which lies a share of Student's t distribution
T.INV.2T The value beyond which lies a share of Student's t distribution
T.TEST How likely two samples have the same mean
TAKE The first or last rows and columns of an array
TAN The tangent of an angle
TANH The hyperbolic tangent
TBILLEQ The yield of a treasury bill like that of a bond
TBILLPRICE The price of a treasury bill
TBILLYIELD The yield of a treasury bill
TDIST The share of Student's t distribution in one or both tails
TEXT A value as text in a format
TEXTAFTER The text behind a delimiter
TEXTBEFORE The text before a delimiter
TEXTJOIN Texts joined with a delimiter between them
TEXTSPLIT A text split into rows and columns
TIME A time of its hours, minutes and seconds
TIMEVALUE The time that a text stands for
TINV The value beyond which lies a share of Student's t distribution
TOCOL An array as one column
TODAY The current date
TOROW An array as one row
TRANSPOSE An array with rows and columns exchanged
TREND Values on the line through known points
TRIM A text without extra blanks
TRIMMEAN The mean without the largest and smallest numbers
TRIMRANGE A range without its empty edges
TRUE The truth value TRUE
TRUNC A number without its later decimals
TTEST How likely two samples have the same mean
TYPE The number of a value's type
UNICHAR The character with a Unicode number
UNICODE The Unicode number of a text's first character
UNIQUE The distinct rows or columns
UPPER A text in capital letters
VALUE The number that a text stands for
VALUETOTEXT A value as text
VAR The variance of a sample
VAR.P The variance of numbers
VAR.S The variance of a sample
VARA The variance of a sample; texts count as 0
VARP The variance of numbers
VARPA The variance of values; texts count as 0
VDB Declining depreciation over any time
VLOOKUP Finds a value in a table's first column and gives one beside it
VSTACK Arrays joined one below the other
WEEKDAY The day of the week as a number
WEEKNUM The week of a date
WEIBULL The Weibull distribution
WEIBULL.DIST The Weibull distribution
WORKDAY The day some working days before or after
WORKDAY.INTL The day some working days before or after, with weekends of your own
WRAPCOLS A list wrapped into columns
WRAPROWS A list wrapped into rows
XIRR The rate that payments on any dates earn
XLOOKUP Finds a value in a range and gives its partner in another
XMATCH The place of a value in a range
XNPV What payments on any dates are worth at the first one
XOR TRUE when an odd number of conditions is true
YEAR The year of a date
YEARFRAC The part of a year between two dates
YIELD The yield of a security that pays periodically
YIELDDISC The yield of a discounted security
YIELDMAT The yield of a security that pays at maturity
Z.TEST How likely a sample's mean lies above another
ZTEST How likely a sample's mean lies above another`;

/** By function; in English, and looked up when one is shown. */
export const functionPurposes: ReadonlyMap<string, string> = new Map(
  purposes
    .trim()
    .split('\n')
    .map(line => [line.slice(0, line.indexOf(' ')), line.slice(line.indexOf(' ') + 1)] as const),
);

/** Nothing for a name that is no function. */
export function purposeOf(name: string): string | undefined {
  // The keys are in capitals as in the text above, so "atan2" is raised to ATAN2 and found,
  // whatever way the person types it. Apart from case the name must match exactly: BETA.DIST and
  // BETADIST are separate entries with phrases of their own, and a name with a blank before it or
  // an opening bracket after it finds nothing. A new function therefore has to be entered above in
  // capitals, or this lookup can't reach it.
  const purpose = functionPurposes.get(name.toUpperCase());
  // An unknown name leaves purpose undefined, and "&&" returns that without calling tr.
  // Translating here and not while the map is built keeps the English phrases in functionPurposes
  // and asks tr anew at each call. The phrase itself is what tr receives, so functions with the
  // same wording, such as CONFIDENCE and CONFIDENCE.NORM, ask for the same text; rewording only
  // one of them makes two texts to translate. For "sum" the lookup finds "The sum of numbers", and
  // the caller gets what tr makes of it.
  return purpose && tr(purpose);
}
