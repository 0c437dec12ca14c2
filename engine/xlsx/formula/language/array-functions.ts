// How functions deal with arrays, by their names.

const names = (list: string) => new Set(list.trim().split(/\s+/));

/** Functions that calculate with each cell of a range, wherever it stands among their arguments. */
export const arrayContextFunctions: ReadonlySet<string> = names(`
ARRAYTOTEXT BYCOL BYROW CHOOSECOLS CHOOSEROWS DROP EXPAND FILTER FREQUENCY GROUPBY GROWTH HSTACK LINEST LOGEST LOOKUP
MAKEARRAY MAP MDETERM MINVERSE MMULT MODE.MULT PIVOTBY REDUCE SCAN SORT SORTBY SUMPRODUCT SUMX2MY2 SUMX2PY2 SUMXMY2 TAKE
TOCOL TOROW TRANSPOSE TREND UNIQUE VSTACK WRAPCOLS WRAPROWS XLOOKUP XMATCH`);

/** Functions whose result is an array by its nature. */
export const arrayResultFunctions: ReadonlySet<string> = names(`
BYCOL BYROW CHOOSECOLS CHOOSEROWS DROP EXPAND FILTER FREQUENCY GROUPBY GROWTH HSTACK LINEST LOGEST MAKEARRAY MAP MINVERSE
MMULT MODE.MULT MUNIT PIVOTBY RANDARRAY REGEXEXTRACT SCAN SEQUENCE SORT SORTBY STOCKHISTORY TAKE TEXTSPLIT TOCOL TOROW
TRANSPOSE TREND TRIMRANGE UNIQUE VSTACK WRAPCOLS WRAPROWS`);

/** Functions whose result may change although nothing did that they read. */
export const volatileFunctions: ReadonlySet<string> = names(
  'CELL INDIRECT INFO NOW OFFSET RAND RANDARRAY RANDBETWEEN TODAY',
);
