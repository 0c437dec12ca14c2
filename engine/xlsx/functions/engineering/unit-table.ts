// The units that CONVERT knows, with their size in the first unit of their kind.

/** A unit by its names. `prefixes`: whether "k" and its like may stand before it, for areas and volumes to a power. */
export interface Unit {
  /**
   * The first name identifies the unit: the power is read from its last digit, and temperatures
   * find their scale by it.
   */
  readonly names: readonly string[];
  /**
   * CONVERT refuses two units whose kinds differ.
   */
  readonly kind: string;
  /**
   * How many base units of the kind one of this unit holds. For temperatures it plays no part,
   * since their scales also differ in where they start.
   */
  readonly size: number;
  /**
   * Binary units take decimal prefixes as well, so both "kbyte" and "kibyte" resolve.
   */
  readonly prefixes: 'decimal' | 'binary' | 'none';
  /**
   * The decimal factor is raised to this: "km2" is 1000 ** 2 of "m2".
   */
  readonly power: 1 | 2 | 3;
}

const inch = 0.0254;
const foot = 0.3048;
const mile = 1609.344;
/**
 * Slightly longer than the ordinary mile; the US acre is a 640th of its square, which is why it
 * differs from the UK one.
 */
const surveyMile = 1609.347218694438;
const nauticalMile = 1852;
const lightYear = 9.4607304725808e15;
const parsec = 3.08567758149137e16;
const point = inch / 72;
/**
 * In grams, so the force, pressure and energy lines divide by 1000 first to get kilograms.
 */
const pound = 453.59237;
/**
 * 231 cubic inches, in litres: the cubic metres times 1000 give about 3.785.
 */
const gallon = 231 * inch ** 3 * 1000;
const imperialGallon = 4.54609;
const btu = 1055.05585262;

/** Each line: names, size; "*" marks units that take prefixes. */
const kinds: Readonly<Record<string, string>> = {
  mass: `g* 1|sg 14593.9029372064|lbm ${pound}|u* 1.66053906660e-24|ozm ${pound / 16}|grain ${pound / 7000}
cwt,shweight ${pound * 100}|uk_cwt,lcwt,hweight ${pound * 112}|stone ${pound * 14}|ton ${pound * 2000}|uk_ton,LTON,brton ${pound * 2240}`,
  distance: `m* 1|mi ${mile}|Nmi ${nauticalMile}|in ${inch}|ft ${foot}|yd ${foot * 3}|ang* 1e-10|ell 1.143|ly* ${lightYear}
parsec,pc* ${parsec}|Picapt,Pica ${point}|pica ${inch / 6}|survey_mi ${surveyMile}`,
  time: 'sec,s* 1|yr 31557600|day,d 86400|hr 3600|mn,min 60',
  pressure: `Pa,p* 1|atm,at* 101325|mmHg* 133.322|psi ${((pound / 1000) * 9.80665) / inch ** 2}|Torr ${101_325 / 760}`,
  force: `N* 1|dyn,dy* 1e-5|lbf ${(pound / 1000) * 9.80665}|pond* 0.00980665`,
  energy: `J* 1|e* 1e-7|c* 4.184|cal* 4.1868|eV,ev* 1.602176634e-19|HPh,hh ${745.69987158227 * 3600}|Wh,wh* 3600
flb ${(pound / 1000) * 9.80665 * foot}|BTU,btu ${btu}`,
  power: 'W,w* 1|HP,h 745.69987158227|PS 735.49875',
  magnetism: 'T* 1|ga* 1e-4',
  temperature: 'K,kel* 1|C,cel 1|F,fah 1|Rank 1|Reau 1',
  volume: `l,L,lt* 1|tsp ${gallon / 768}|tspm 0.005|tbs ${gallon / 256}|oz ${gallon / 128}|cup ${gallon / 16}|pt,us_pt ${gallon / 8}
uk_pt ${imperialGallon / 8}|qt ${gallon / 4}|uk_qt ${imperialGallon / 4}|gal ${gallon}|uk_gal ${imperialGallon}|barrel ${gallon * 42}
bushel 35.23907016688|regton,GRT ${foot ** 3 * 100_000}|MTON ${foot ** 3 * 40_000}|ang3* 1e-27|m3* 1000|in3 ${inch ** 3 * 1000}
ft3 ${foot ** 3 * 1000}|yd3 ${(foot * 3) ** 3 * 1000}|mi3 ${mile ** 3 * 1000}|Nmi3 ${nauticalMile ** 3 * 1000}
ly3 ${lightYear ** 3 * 1000}|Picapt3,Pica3 ${point ** 3 * 1000}`,
  area: `m2* 1|ha 10000|ar* 100|uk_acre ${(foot * 3) ** 2 * 4840}|us_acre ${surveyMile ** 2 / 640}|Morgen 2500|ang2* 1e-20|in2 ${inch ** 2}
ft2 ${foot ** 2}|yd2 ${(foot * 3) ** 2}|mi2 ${mile ** 2}|Nmi2 ${nauticalMile ** 2}|ly2 ${lightYear ** 2}|Picapt2,Pica2 ${point ** 2}`,
  information: 'bit* 1|byte* 8',
  speed: `m/s,m/sec* 1|m/h,m/hr* ${1 / 3600}|mph ${mile / 3600}|kn ${nauticalMile / 3600}|admkn ${(foot * 6080) / 3600}`,
};

/**
 * Reads one entry of the table. "m3* 1000" becomes the name "m3" with decimal prefixes, size 1000
 * and power 3. Names and size must be parted by exactly one space.
 */
function unitOf(kind: string, line: string): Unit {
  const [names, size] = line.split(' ');
  // The star stands after the last name but counts for all of them: in "l,L,lt*" each of the three
  // takes prefixes.
  const plain = names.replace('*', '').split(',');
  const takesPrefixes = names.endsWith('*');
  // Looks at the first name only, so all names of an entry share its power. "ha" ends in no digit
  // and has power 1, though it is an area.
  const power = /[23]$/.exec(plain[0])?.[0];
  return {
    names: plain,
    kind,
    size: Number(size),
    prefixes: !takesPrefixes ? 'none' : kind === 'information' ? 'binary' : 'decimal',
    power: power === '2' ? 2 : power === '3' ? 3 : 1,
  };
}

/**
 * Filled once when the module loads; every name of an entry points to the same Unit.
 */
const units = new Map<string, Unit>();
for (const [kind, lines] of Object.entries(kinds)) {
  // A line break parts entries just as "|" does. The continued lines above must therefore start
  // without spaces, as a leading space would leave an empty name and no proper size.
  for (const line of lines.split(/[|\n]/)) {
    const unit = unitOf(kind, line);
    // Names share one map across all kinds, so a name used twice would silently keep the later
    // unit.
    for (const name of unit.names) units.set(name, unit);
  }
}

/**
 * An exact, case-sensitive lookup without any prefix.
 */
export const unitNamed = (name: string): Unit | undefined => units.get(name);

/**
 * The place in the list sets the value: "Mi" is second, so 1024 ** 2 = 1,048,576.
 */
export const binaryPrefixes: readonly (readonly [string, number])[] = [
  'ki',
  'Mi',
  'Gi',
  'Ti',
  'Pi',
  'Ei',
  'Zi',
  'Yi',
].map((prefix, index) => [prefix, 1024 ** (index + 1)]);

/**
 * The first prefix that leaves a fitting unit wins, so the order matters if two could match. "da"
 * and "e" both mean ten.
 */
export const decimalPrefixes: readonly (readonly [string, number])[] = [
  ['da', 1e1],
  ['Y', 1e24],
  ['Z', 1e21],
  ['E', 1e18],
  ['P', 1e15],
  ['T', 1e12],
  ['G', 1e9],
  ['M', 1e6],
  ['k', 1e3],
  ['h', 1e2],
  ['e', 1e1],
  ['d', 1e-1],
  ['c', 1e-2],
  ['m', 1e-3],
  ['u', 1e-6],
  ['n', 1e-9],
  ['p', 1e-12],
  ['f', 1e-15],
  ['a', 1e-18],
  ['z', 1e-21],
  ['y', 1e-24],
];
