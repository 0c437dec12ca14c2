// The worksheet functions by family, with the names of their arguments as they are shown while a call is typed.
// Optional arguments stand in brackets; "…" says that the last one may be repeated.
import { tr } from '#types/tr.ts';

/**
 * Turns compact text tables, one per family, into lookups from a function to its arguments and
 * from a family to its functions. A loop that runs once, while the module loads, cuts each text
 * into entries and fills the two maps known and families; the exported lists and lookups read from
 * those maps. The loop must stay above functionNames and argumentWords, which copy out of known as
 * they are made and would otherwise come out empty without an error. Arguments keep their brackets
 * and numbers in the maps, and only shownArgument takes them apart, to have the bare word
 * translated.
 */
export const functionFamilies = {
  math: `
ABS number|ACOS number|ACOSH number|ACOT number|ACOTH number|AGGREGATE function_num, options, ref1, …|ARABIC text|ASIN number
ASINH number|ATAN number|ATAN2 x_num, y_num|ATANH number|BASE number, radix, [min_length]|CEILING.MATH number, [significance], [mode]
CEILING.PRECISE number, [significance]|COMBIN number, number_chosen|COMBINA number, number_chosen|COS number|COSH number|COT number
COTH number|CSC number|CSCH number|DECIMAL text, radix|DEGREES angle|EVEN number|EXP number|FACT number|FACTDOUBLE number
FLOOR.MATH number, [significance], [mode]|FLOOR.PRECISE number, [significance]|GCD number1, [number2], …|INT number
ISO.CEILING number, [significance]|LCM number1, [number2], …|LN number|LOG number, [base]|LOG10 number|MDETERM array|MINVERSE array
MMULT array1, array2|MOD number, divisor|MROUND number, multiple|MULTINOMIAL number1, [number2], …|MUNIT dimension|ODD number|PI
POWER number, power|PRODUCT number1, [number2], …|QUOTIENT numerator, denominator|RADIANS angle|RAND
RANDARRAY [rows], [columns], [min], [max], [integer]|RANDBETWEEN bottom, top|ROMAN number, [form]|ROUND number, num_digits
ROUNDDOWN number, num_digits|ROUNDUP number, num_digits|SEC number|SECH number|SEQUENCE rows, [columns], [start], [step]
SERIESSUM x, n, m, coefficients|SIGN number|SIN number|SINH number|SQRT number|SQRTPI number|SUBTOTAL function_num, ref1, …
SUM number1, [number2], …|SUMIF range, criteria, [sum_range]|SUMIFS sum_range, criteria_range1, criteria1, …
SUMPRODUCT array1, [array2], …|SUMSQ number1, [number2], …|SUMX2MY2 array_x, array_y|SUMX2PY2 array_x, array_y|SUMXMY2 array_x, array_y
TAN number|TANH number|TRUNC number, [num_digits]`,
  statistics: `
AVEDEV number1, [number2], …|AVERAGE number1, [number2], …|AVERAGEA value1, [value2], …|AVERAGEIF range, criteria, [average_range]
AVERAGEIFS average_range, criteria_range1, criteria1, …|BETA.DIST x, alpha, beta, cumulative, [A], [B]|BETA.INV probability, alpha, beta, [A], [B]
BINOM.DIST number_s, trials, probability_s, cumulative|BINOM.DIST.RANGE trials, probability_s, number_s, [number_s2]|BINOM.INV trials, probability_s, alpha
CHISQ.DIST x, deg_freedom, cumulative|CHISQ.DIST.RT x, deg_freedom|CHISQ.INV probability, deg_freedom|CHISQ.INV.RT probability, deg_freedom
CHISQ.TEST actual_range, expected_range|CONFIDENCE.NORM alpha, standard_dev, size|CONFIDENCE.T alpha, standard_dev, size|CORREL array1, array2
COUNT value1, [value2], …|COUNTA value1, [value2], …|COUNTBLANK range|COUNTIF range, criteria|COUNTIFS criteria_range1, criteria1, …
COVARIANCE.P array1, array2|COVARIANCE.S array1, array2|DEVSQ number1, [number2], …|EXPON.DIST x, lambda, cumulative
F.DIST x, deg_freedom1, deg_freedom2, cumulative|F.DIST.RT x, deg_freedom1, deg_freedom2|F.INV probability, deg_freedom1, deg_freedom2
F.INV.RT probability, deg_freedom1, deg_freedom2|F.TEST array1, array2|FISHER x|FISHERINV y
FORECAST.ETS target_date, values, timeline, [seasonality], [data_completion], [aggregation]
FORECAST.ETS.CONFINT target_date, values, timeline, [confidence_level], [seasonality], [data_completion], [aggregation]
FORECAST.ETS.SEASONALITY values, timeline, [data_completion], [aggregation]
FORECAST.ETS.STAT values, timeline, statistic_type, [seasonality], [data_completion], [aggregation]|FORECAST.LINEAR x, known_y's, known_x's
FREQUENCY data_array, bins_array|GAMMA x|GAMMA.DIST x, alpha, beta, cumulative|GAMMA.INV probability, alpha, beta|GAMMALN x|GAMMALN.PRECISE x
GAUSS x|GEOMEAN number1, [number2], …|GROWTH known_y's, [known_x's], [new_x's], [const]|HARMEAN number1, [number2], …
HYPGEOM.DIST sample_s, number_sample, population_s, number_pop, cumulative|INTERCEPT known_y's, known_x's|KURT number1, [number2], …
LARGE array, k|LINEST known_y's, [known_x's], [const], [stats]|LOGEST known_y's, [known_x's], [const], [stats]
LOGNORM.DIST x, mean, standard_dev, cumulative|LOGNORM.INV probability, mean, standard_dev|MAX number1, [number2], …|MAXA value1, [value2], …
MAXIFS max_range, criteria_range1, criteria1, …|MEDIAN number1, [number2], …|MIN number1, [number2], …|MINA value1, [value2], …
MINIFS min_range, criteria_range1, criteria1, …|MODE.MULT number1, [number2], …|MODE.SNGL number1, [number2], …
NEGBINOM.DIST number_f, number_s, probability_s, cumulative|NORM.DIST x, mean, standard_dev, cumulative|NORM.INV probability, mean, standard_dev
NORM.S.DIST z, cumulative|NORM.S.INV probability|PEARSON array1, array2|PERCENTILE.EXC array, k|PERCENTILE.INC array, k
PERCENTRANK.EXC array, x, [significance]|PERCENTRANK.INC array, x, [significance]|PERMUT number, number_chosen|PERMUTATIONA number, number_chosen
PHI x|POISSON.DIST x, mean, cumulative|PROB x_range, prob_range, lower_limit, [upper_limit]|QUARTILE.EXC array, quart|QUARTILE.INC array, quart
RANK.AVG number, ref, [order]|RANK.EQ number, ref, [order]|RSQ known_y's, known_x's|SKEW number1, [number2], …|SKEW.P number1, [number2], …
SLOPE known_y's, known_x's|SMALL array, k|STANDARDIZE x, mean, standard_dev|STDEV.P number1, [number2], …|STDEV.S number1, [number2], …
STDEVA value1, [value2], …|STDEVPA value1, [value2], …|STEYX known_y's, known_x's|T.DIST x, deg_freedom, cumulative|T.DIST.2T x, deg_freedom
T.DIST.RT x, deg_freedom|T.INV probability, deg_freedom|T.INV.2T probability, deg_freedom|T.TEST array1, array2, tails, type
TREND known_y's, [known_x's], [new_x's], [const]|TRIMMEAN array, percent|VAR.P number1, [number2], …|VAR.S number1, [number2], …
VARA value1, [value2], …|VARPA value1, [value2], …|WEIBULL.DIST x, alpha, beta, cumulative|Z.TEST array, x, [sigma]`,
  lookup: `
ADDRESS row_num, column_num, [abs_num], [a1], [sheet_text]|AREAS reference|CHOOSE index_num, value1, [value2], …
CHOOSECOLS array, col_num1, …|CHOOSEROWS array, row_num1, …|COLUMN [reference]|COLUMNS array|DROP array, rows, [columns]
EXPAND array, rows, [columns], [pad_with]|FILTER array, include, [if_empty]|FORMULATEXT reference
FIELDVALUE value, field_name
GETPIVOTDATA data_field, pivot_table, [field1, item1], …|GROUPBY row_fields, values, function, [field_headers], [total_depth], [sort_order], [filter_array]
HLOOKUP lookup_value, table_array, row_index_num, [range_lookup]|HSTACK array1, [array2], …|HYPERLINK link_location, [friendly_name]
INDEX array, row_num, [column_num], [area_num]|INDIRECT ref_text, [a1]|LOOKUP lookup_value, lookup_vector, [result_vector]
MATCH lookup_value, lookup_array, [match_type]|OFFSET reference, rows, cols, [height], [width]|PERCENTOF data_subset, data_all
PIVOTBY row_fields, col_fields, values, function, [field_headers], [row_total_depth], [row_sort_order], [col_total_depth], [col_sort_order]
ROW [reference]|ROWS array|SORT array, [sort_index], [sort_order], [by_col]|SORTBY array, by_array1, [sort_order1], …|TAKE array, rows, [columns]
TOCOL array, [ignore], [scan_by_column]|TOROW array, [ignore], [scan_by_column]|TRANSPOSE array|TRIMRANGE range, [trim_rows], [trim_cols]
UNIQUE array, [by_col], [exactly_once]|VLOOKUP lookup_value, table_array, col_index_num, [range_lookup]|VSTACK array1, [array2], …
WRAPCOLS vector, wrap_count, [pad_with]|WRAPROWS vector, wrap_count, [pad_with]
XLOOKUP lookup_value, lookup_array, return_array, [if_not_found], [match_mode], [search_mode]
XMATCH lookup_value, lookup_array, [match_mode], [search_mode]`,
  date: `
DATE year, month, day|DATEDIF start_date, end_date, unit|DATEVALUE date_text|DAY serial_number|DAYS end_date, start_date
DAYS360 start_date, end_date, [method]|EDATE start_date, months|EOMONTH start_date, months|HOUR serial_number|ISOWEEKNUM date
MINUTE serial_number|MONTH serial_number|NETWORKDAYS start_date, end_date, [holidays]
NETWORKDAYS.INTL start_date, end_date, [weekend], [holidays]|NOW|SECOND serial_number|TIME hour, minute, second|TIMEVALUE time_text|TODAY
WEEKDAY serial_number, [return_type]|WEEKNUM serial_number, [return_type]|WORKDAY start_date, days, [holidays]
WORKDAY.INTL start_date, days, [weekend], [holidays]|YEAR serial_number|YEARFRAC start_date, end_date, [basis]`,
  text: `
ARRAYTOTEXT array, [format]|ASC text|BAHTTEXT number|CHAR number|CLEAN text|CODE text|CONCAT text1, [text2], …|DBCS text
DOLLAR number, [decimals]|ENCODEURL text|EXACT text1, text2|FIND find_text, within_text, [start_num]|FINDB find_text, within_text, [start_num]
FIXED number, [decimals], [no_commas]|LEFT text, [num_chars]|LEFTB text, [num_bytes]|LEN text|LENB text|LOWER text|MID text, start_num, num_chars
MIDB text, start_num, num_bytes|NUMBERVALUE text, [decimal_separator], [group_separator]|PHONETIC reference|PROPER text
REGEXEXTRACT text, pattern, [return_mode], [case_sensitivity]|REGEXREPLACE text, pattern, replacement, [occurrence], [case_sensitivity]
REGEXTEST text, pattern, [case_sensitivity]|REPLACE old_text, start_num, num_chars, new_text|REPLACEB old_text, start_num, num_bytes, new_text
REPT text, number_times|RIGHT text, [num_chars]|RIGHTB text, [num_bytes]|SEARCH find_text, within_text, [start_num]
SEARCHB find_text, within_text, [start_num]|SUBSTITUTE text, old_text, new_text, [instance_num]|T value|TEXT value, format_text
TEXTAFTER text, delimiter, [instance_num], [match_mode], [match_end], [if_not_found]
TEXTBEFORE text, delimiter, [instance_num], [match_mode], [match_end], [if_not_found]|TEXTJOIN delimiter, ignore_empty, text1, [text2], …
TEXTSPLIT text, col_delimiter, [row_delimiter], [ignore_empty], [match_mode], [pad_with]|TRIM text|UNICHAR number|UNICODE text|UPPER text
VALUE text|VALUETOTEXT value, [format]`,
  logical: `
AND logical1, [logical2], …|BYCOL array, function|BYROW array, function|FALSE|IF logical_test, [value_if_true], [value_if_false]
IFERROR value, value_if_error|IFNA value, value_if_na|IFS logical_test1, value_if_true1, …|LAMBDA [parameter, …], calculation
LET name1, name_value1, calculation_or_name2, …|MAKEARRAY rows, columns, function|MAP array1, …, lambda|NOT logical|OR logical1, [logical2], …
REDUCE initial_value, array, function|SCAN initial_value, array, function|SWITCH expression, value1, result1, [default_or_value2, result2], …|TRUE
XOR logical1, [logical2], …`,
  information: `
CELL info_type, [reference]|ERROR.TYPE error_val|INFO type_text|ISBLANK value|ISERR value|ISERROR value|ISEVEN number|ISFORMULA reference
ISLOGICAL value|ISNA value|ISNONTEXT value|ISNUMBER value|ISODD number|ISOMITTED argument|ISREF value|ISTEXT value|N value|NA|SHEET [value]
SHEETS [reference]|TYPE value`,
  financial: `
ACCRINT issue, first_interest, settlement, rate, par, frequency, [basis], [calc_method]|ACCRINTM issue, settlement, rate, par, [basis]
AMORDEGRC cost, date_purchased, first_period, salvage, period, rate, [basis]|AMORLINC cost, date_purchased, first_period, salvage, period, rate, [basis]
COUPDAYBS settlement, maturity, frequency, [basis]|COUPDAYS settlement, maturity, frequency, [basis]|COUPDAYSNC settlement, maturity, frequency, [basis]
COUPNCD settlement, maturity, frequency, [basis]|COUPNUM settlement, maturity, frequency, [basis]|COUPPCD settlement, maturity, frequency, [basis]
CUMIPMT rate, nper, pv, start_period, end_period, type|CUMPRINC rate, nper, pv, start_period, end_period, type|DB cost, salvage, life, period, [month]
DDB cost, salvage, life, period, [factor]|DISC settlement, maturity, pr, redemption, [basis]|DOLLARDE fractional_dollar, fraction
DOLLARFR decimal_dollar, fraction|DURATION settlement, maturity, coupon, yld, frequency, [basis]|EFFECT nominal_rate, npery
EUROCONVERT number, source, target, [full_precision], [triangulation_precision]|FV rate, nper, pmt, [pv], [type]|FVSCHEDULE principal, schedule
INTRATE settlement, maturity, investment, redemption, [basis]|IPMT rate, per, nper, pv, [fv], [type]|IRR values, [guess]|ISPMT rate, per, nper, pv
MDURATION settlement, maturity, coupon, yld, frequency, [basis]|MIRR values, finance_rate, reinvest_rate|NOMINAL effect_rate, npery
NPER rate, pmt, pv, [fv], [type]|NPV rate, value1, [value2], …|ODDFPRICE settlement, maturity, issue, first_coupon, rate, yld, redemption, frequency, [basis]
ODDFYIELD settlement, maturity, issue, first_coupon, rate, pr, redemption, frequency, [basis]
ODDLPRICE settlement, maturity, last_interest, rate, yld, redemption, frequency, [basis]
ODDLYIELD settlement, maturity, last_interest, rate, pr, redemption, frequency, [basis]|PDURATION rate, pv, fv|PMT rate, nper, pv, [fv], [type]
PPMT rate, per, nper, pv, [fv], [type]|PRICE settlement, maturity, rate, yld, redemption, frequency, [basis]
PRICEDISC settlement, maturity, discount, redemption, [basis]|PRICEMAT settlement, maturity, issue, rate, yld, [basis]|PV rate, nper, pmt, [fv], [type]
RATE nper, pmt, pv, [fv], [type], [guess]|RECEIVED settlement, maturity, investment, discount, [basis]|RRI nper, pv, fv|SLN cost, salvage, life
SYD cost, salvage, life, per|TBILLEQ settlement, maturity, discount|TBILLPRICE settlement, maturity, discount|TBILLYIELD settlement, maturity, pr
VDB cost, salvage, life, start_period, end_period, [factor], [no_switch]|XIRR values, dates, [guess]|XNPV rate, values, dates
YIELD settlement, maturity, rate, pr, redemption, frequency, [basis]|YIELDDISC settlement, maturity, pr, redemption, [basis]
YIELDMAT settlement, maturity, issue, rate, pr, [basis]`,
  engineering: `
BESSELI x, n|BESSELJ x, n|BESSELK x, n|BESSELY x, n|BIN2DEC number|BIN2HEX number, [places]|BIN2OCT number, [places]|BITAND number1, number2
BITLSHIFT number, shift_amount|BITOR number1, number2|BITRSHIFT number, shift_amount|BITXOR number1, number2|COMPLEX real_num, i_num, [suffix]
CONVERT number, from_unit, to_unit|DEC2BIN number, [places]|DEC2HEX number, [places]|DEC2OCT number, [places]|DELTA number1, [number2]
ERF lower_limit, [upper_limit]|ERF.PRECISE x|ERFC x|ERFC.PRECISE x|GESTEP number, [step]|HEX2BIN number, [places]|HEX2DEC number|HEX2OCT number, [places]
IMABS inumber|IMAGINARY inumber|IMARGUMENT inumber|IMCONJUGATE inumber|IMCOS inumber|IMCOSH inumber|IMCOT inumber|IMCSC inumber|IMCSCH inumber
IMDIV inumber1, inumber2|IMEXP inumber|IMLN inumber|IMLOG10 inumber|IMLOG2 inumber|IMPOWER inumber, number|IMPRODUCT inumber1, [inumber2], …
IMREAL inumber|IMSEC inumber|IMSECH inumber|IMSIN inumber|IMSINH inumber|IMSQRT inumber|IMSUB inumber1, inumber2|IMSUM inumber1, [inumber2], …
IMTAN inumber|OCT2BIN number, [places]|OCT2DEC number|OCT2HEX number, [places]`,
  database: `
DAVERAGE database, field, criteria|DCOUNT database, field, criteria|DCOUNTA database, field, criteria|DGET database, field, criteria
DMAX database, field, criteria|DMIN database, field, criteria|DPRODUCT database, field, criteria|DSTDEV database, field, criteria
DSTDEVP database, field, criteria|DSUM database, field, criteria|DVAR database, field, criteria|DVARP database, field, criteria`,
  compatibility: `
BETADIST x, alpha, beta, [A], [B]|BETAINV probability, alpha, beta, [A], [B]|BINOMDIST number_s, trials, probability_s, cumulative
CEILING number, significance|CHIDIST x, deg_freedom|CHIINV probability, deg_freedom|CHITEST actual_range, expected_range
CONCATENATE text1, [text2], …|CONFIDENCE alpha, standard_dev, size|COVAR array1, array2|CRITBINOM trials, probability_s, alpha
EXPONDIST x, lambda, cumulative|FDIST x, deg_freedom1, deg_freedom2|FINV probability, deg_freedom1, deg_freedom2|FLOOR number, significance
FORECAST x, known_y's, known_x's|FTEST array1, array2|GAMMADIST x, alpha, beta, cumulative|GAMMAINV probability, alpha, beta
HYPGEOMDIST sample_s, number_sample, population_s, number_pop|LOGINV probability, mean, standard_dev|LOGNORMDIST x, mean, standard_dev
MODE number1, [number2], …|NEGBINOMDIST number_f, number_s, probability_s|NORMDIST x, mean, standard_dev, cumulative
NORMINV probability, mean, standard_dev|NORMSDIST z|NORMSINV probability|PERCENTILE array, k|PERCENTRANK array, x, [significance]
POISSON x, mean, cumulative|QUARTILE array, quart|RANK number, ref, [order]|STDEV number1, [number2], …|STDEVP number1, [number2], …
TDIST x, deg_freedom, tails|TINV probability, deg_freedom|TTEST array1, array2, tails, type|VAR number1, [number2], …|VARP number1, [number2], …
WEIBULL x, alpha, beta, cumulative|ZTEST array, x, [sigma]`,
} as const;

/**
 * The keys of the table are the one list of families: a property added, renamed or removed there
 * changes this type with it, and the compiler then points out calls of namesOfFamily that use a
 * key which is gone. The loop below needs no change for a new family, since it goes through
 * whatever properties the table has.
 */
export type FunctionFamily = keyof typeof functionFamilies;

/**
 * Keys are spelled as in the table, in capitals, and argumentsOf relies on that when it raises the
 * name it is asked for to capitals before the lookup. An empty list and a missing key mean
 * different things: PI is held with an empty list because it takes no arguments, while an unknown
 * name gives undefined. A name that stood in two families would have one key here, with the
 * arguments of the later entry.
 */
const known = new Map<string, readonly string[]>();
/**
 * Holds only names; their arguments are found through known. The names stay in the order of the
 * table, which isn't strictly alphabetical: in the lookup family FORMULATEXT comes before
 * FIELDVALUE. Whoever needs sorted names of a single family has to sort a copy, as functionNames
 * does for all of them together.
 */
const families = new Map<FunctionFamily, readonly string[]>();
for (const [family, text] of Object.entries(functionFamilies)) {
  // A new array for each family, made inside the loop so that the names of one family don't run on
  // into the next. It is filled by push here and then handed to the map as a readonly list.
  const names: string[] = [];
  // A line break separates entries just as "|" does, so a line of the table must not end in "|"
  // and no blank line may stand between entries: either would yield an empty entry, which the
  // pattern below can't match. Each text opens with a line break after its backtick, and trim
  // removes it for the same reason. From "COTH number|CSC number" come the two entries "COTH
  // number" and "CSC number".
  for (const entry of text.trim().split(/[|\n]/)) {
    // The name is everything up to the first space, so dots and digits belong to it, as in
    // F.DIST.RT or ATAN2; the rest of the entry is the argument list. "LOG number, [base]" gives
    // the name LOG and the list "number, [base]", and "PI" gives PI and an empty list, because the
    // space is optional. The "!" holds only while each entry starts with a character that isn't
    // blank: an empty entry, or a space after "|", makes exec return null, and taking that apart
    // throws.
    const [, name, list] = /^(\S+) ?(.*)$/.exec(entry)!;
    // Keeps the written order, which namesOfFamily passes on. Unlike the map, the array doesn't
    // drop repeats, so a name written twice in one family would be listed twice.
    names.push(name);
    // The test for an empty list is needed because splitting an empty text gives one empty
    // argument, not none; PI, RAND or TODAY would then seem to take an argument without a name.
    // The separator is a comma with one space, and it also cuts inside brackets: "[parameter, …],
    // calculation" of LAMBDA becomes "[parameter", "…]" and "calculation". Joined again with the
    // same separator, the pieces give the written list back.
    known.set(name, list ? list.split(', ') : []);
  }
  // Stored once the family's text has been read to its end, so the list is complete when it enters
  // the map. The cast holds because the loop takes its keys from functionFamilies itself, whose
  // keys are what FunctionFamily is made of.
  families.set(family as FunctionFamily, names);
}

/** In alphabetical order. */
export const functionNames: readonly string[] = [...known.keys()].sort();

/**
 * The loop has set a list for each key of functionFamilies, so the empty list is there for the
 * type of Map.get, which allows undefined, and for a string that was cast to a family without
 * being one. The result is the stored array itself and not a copy; readonly holds callers back
 * only while compiling, so a cast followed by a sort would reorder the list for everyone. For
 * logical it starts with AND, BYCOL, BYROW.
 */
export const namesOfFamily = (family: FunctionFamily): readonly string[] => families.get(family) ?? [];

/** The names of a function's arguments; nothing for a name that is no function. */
export const argumentsOf = (name: string): readonly string[] | undefined => known.get(name.toUpperCase());

/** An argument may stand in brackets, and have a number. */
const argumentParts = /^(\[?)(.*?)(\d*)(\]?)$/;
/**
 * Strips the brackets and the closing digits, so that numbered arguments share one word: number1
 * and "[number2]" both give "number ¦argument". The middle group is lazy, which leaves the digits
 * at the end to the group after it; digits elsewhere would stay in the word. Each bracket is
 * optional by itself, so halves such as "[parameter" and "…]" match too. shownArgument and
 * argumentWords both build their keys here, which keeps what is asked of tr and what is listed for
 * translation the same. The space before "¦" also matters: argumentWords wants two word characters
 * at the start, so "x ¦argument" drops out and "pv ¦argument" stays.
 */
const wordOf = (argument: string) => `${argumentParts.exec(argument)?.[2]} ¦argument`;

/** An argument's name as the person reads it. */
export const shownArgument = (argument: string): string =>
  argument.replace(argumentParts, (_, ...[before, , number, after]: string[]) =>
    [before, tr(wordOf(argument)), number, after].join(''),
  );

/** What is to be translated of them; letters such as x are the same everywhere. */
export const argumentWords: ReadonlySet<string> = new Set(
  [...known.values()]
    .flat()
    .map(wordOf)
    .filter(word => /^\w\w/.test(word)),
);
