// Words that older shapes draw as large as themselves: the bend of today for each of their types.

export interface WordBend {
  readonly preset: string;
  readonly adjustments: Readonly<Record<string, number>>;
}

/** The types of shapes that are words. */
export const firstWords = 136;

const forms =
  'Plain Stop Triangle TriangleInverted Chevron ChevronInverted RingInside RingOutside ArchUp ArchDown Circle Button ArchUpPour ArchDownPour CirclePour ButtonPour CurveUp CurveDown CascadeUp CascadeDown Wave1 Wave2 DoubleWave1 Wave4 Inflate Deflate InflateBottom DeflateBottom InflateTop DeflateTop DeflateInflate DeflateInflateDeflate FadeRight FadeLeft FadeUp FadeDown SlantUp SlantDown CanUp CanDown'.split(
    ' ',
  );

/** Their handle is an angle, in 65536ths of a degree. */
const round = /^(ArchUp|ArchDown|Circle|Button)(Pour)?$/;
const units = 21600;

/** `handles` are the places of the shape's yellow handles, as far as somebody moved them. Other types draw plain words. */
export function bendOfOlder(type: number, handles: readonly (number | undefined)[]): WordBend {
  const form = forms[type - firstWords] ?? forms[0]!;
  const [first, second] = handles;
  const adjustments: Record<string, number> = {};
  const state = (name: string, value: number) => {
    adjustments[name] = Math.round(value);
  };
  const isWave = form.includes('Wave');
  const isPour = form.endsWith('Pour');
  if (first !== undefined && !form.startsWith('Ring')) {
    const angle = (((first / 65536) % 360) + 360) % 360;
    state(isWave || isPour ? 'adj1' : 'adj', round.test(form) ? angle * 60_000 : (first / units) * 100_000);
  }
  if (second !== undefined && isWave) state('adj2', (second / units - 0.5) * 100_000);
  if (second !== undefined && isPour) state('adj2', (second / units) * 200_000);
  return { preset: `text${form}`, adjustments };
}
