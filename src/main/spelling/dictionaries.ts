// Which languages can be checked, and Hunspell with the dictionary of each.
import type { Hunspell, HunspellFactory } from 'hunspell-asm';

interface Dictionary {
  readonly aff: Uint8Array;
  readonly dic: Uint8Array;
}

interface Language {
  /** Of the tags that documents keep, the narrowest beginning wins. */
  readonly tag: string;
  readonly load: () => Promise<{ readonly default: Dictionary }>;
  /** Words that the dictionary lacks, each with one whose endings and compounds it shares. */
  readonly more?: Readonly<Record<string, string>>;
  /** Words without endings that the dictionary lacks, such as abbreviations, parted by blanks. */
  readonly alone?: string;
}

/** Texts of all languages have them, with a number before. */
const units =
  'mg µg ng kg mL µL nL ml µl hL cm mm µm nm pm km ms µs ns mV µV kV mA µA nA kA mW kW MW GW kWh MWh GWh TWh kJ MJ GJ kcal eV keV MeV GeV Pa hPa kPa MPa GPa mbar mol mmol µmol nmol pmol kHz MHz GHz THz kN mN µΩ mΩ Ω kΩ MΩ GΩ mT µT µ dB dBA rpm ppm ppb pH kB MB GB TB';

/** Each word with one whose endings it shares. */
const like = (known: string, words: string): Readonly<Record<string, string>> =>
  Object.fromEntries(words.split(' ').map(word => [word, known]));

/** Each word with itself without its accents, as the dictionary has it. */
const accented = (words: string): Readonly<Record<string, string>> =>
  Object.fromEntries(words.split(' ').map(word => [word, word.normalize('NFD').replace(/\p{M}/gu, '')]));

/** Words of manuals, contracts and offices that neither English dictionary has; `pre` as in pre-paid. */
const english = {
  ...like(
    'heater',
    'exchanger preheater isolator flowmeter setpoint datasheet timesheet workstream helpdesk rollout pushbutton handwheel baseplate drivetrain licensor warrantor indemnitee sublicence sublicensee',
  ),
  ...like(
    'downtime',
    'uptime onboarding switchgear ductwork severability novation recalibration pre majeure bona fide alia rata mutatis mutandis tortious',
  ),
  ...like('calibrate', 'recalibrate novate'),
  ...like('tighten', 'retighten'),
  ...like('outline', 'redline sublicense'),
  ...like('downtime', 'déjà vu voilà à'),
  ...accented(
    'café naïve naïvely cliché façade décor entrée protégé soirée résumé fiancé fiancée crêpe jalapeño piñata communiqué matinée pâté sauté exposé',
  ),
};

const german = {
  Nachhaltigkeits: 'Qualitäts',
  Friedhofs: 'Qualitäts',
  Rathaus: 'Haus',
  Hallenbad: 'Haus',
  Nachfrist: 'Frist',
  besenrein: 'rein',
};
const germanAlone =
  'sicherungshalber ordnungshalber anstandshalber Anl. Art. Az. Bd. Hbf. Hr. Kto. Pkt. Stk. Str. Tsd. Ziff. Hausnr. Kontonr. Postf. Steuernr. Telefonnr. exkl. gez. ggfs. gesetzl. jährl. mtl. öffentl. stellv. stv. tägl. urspr. verh.';

/** Its list spells as in Germany; in Switzerland nobody writes a ß. */
async function swiss(): Promise<{ readonly default: Dictionary }> {
  const { aff, dic } = (await import('dictionary-de-ch')).default;
  const spelled = (bytes: Uint8Array) =>
    new TextEncoder().encode(new TextDecoder().decode(bytes).replaceAll('ß', 'ss'));
  return { default: { aff: spelled(aff), dic: spelled(dic) } };
}

const british = () => import('dictionary-en-gb');

/** Those that an installation may lack: their texts are then not checked. */
const optional = [
  ...['fr', 'es', 'it', 'nl', 'pl', 'pt', 'pt-pt'],
  ...['sv', 'da', 'nb', 'cs', 'ru', 'uk', 'tr'],
];

const optionalLanguages = (): readonly Language[] =>
  optional.flatMap(tag => {
    const name = `dictionary-${tag}`;
    return isInstalled(name) ? [{ tag, load: () => import(name) as ReturnType<Language['load']> }] : [];
  });

const ownLanguages: readonly Language[] = [
  { tag: 'en', load: () => import('dictionary-en'), more: english },
  ...['en-gb', 'en-ie', 'en-au', 'en-nz', 'en-za', 'en-in'].map(tag => ({
    tag,
    load: british,
    more: english,
  })),
  { tag: 'en-ca', load: () => import('dictionary-en-ca'), more: english },
  ...Object.entries({
    de: () => import('dictionary-de'),
    'de-at': () => import('dictionary-de-at'),
    'de-ch': swiss,
    'de-li': swiss,
  }).map(([tag, load]) => ({ tag, load, more: german, alone: germanAlone })),
];

let languages: readonly Language[] | undefined;

function isInstalled(name: string): boolean {
  try {
    import.meta.resolve(name);
    return true;
  } catch {
    return false;
  }
}

/** Nothing for a language without a dictionary. */
export function dictionaryOf(tag: string): Language | undefined {
  const sought = tag.toLowerCase();
  languages ??= [...ownLanguages, ...optionalLanguages()];
  const fitting = languages.filter(each => sought === each.tag || sought.startsWith(`${each.tag}-`));
  return fitting.toSorted((one, other) => other.tag.length - one.tag.length)[0];
}

let factory: Promise<HunspellFactory> | undefined;
const checkers = new Map<Language['load'], Promise<Hunspell>>();

/** Made once for each dictionary, which takes up to a second; a failed load is forgotten, so that the next one tries again. */
export function checkerOf(language: Language): Promise<Hunspell> {
  const known = checkers.get(language.load);
  if (known) return known;
  const made = makeChecker(language);
  checkers.set(language.load, made);
  made.catch(() => checkers.delete(language.load));
  return made;
}

async function makeChecker({ load, more = {}, alone }: Language): Promise<Hunspell> {
  factory ??= import('hunspell-asm').then(({ loadModule }) => loadModule());
  const [hunspell, { default: dictionary }] = await Promise.all([factory, load()]);
  const mounted = [dictionary.aff, dictionary.dic].map(bytes => hunspell.mountBuffer(bytes));
  try {
    const checker = hunspell.create(mounted[0]!, mounted[1]!);
    for (const [word, like] of Object.entries(more)) checker.addWordWithAffix(word, like);
    for (const word of `${units} ${alone ?? ''}`.trim().split(' ')) checker.addWord(word);
    return checker;
  } finally {
    for (const file of mounted) hunspell.unmount(file);
  }
}
