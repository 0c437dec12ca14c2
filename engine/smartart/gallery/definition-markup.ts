// The pieces of which layout definitions are written.
import { escapeXml } from '#core/xml/entities.ts';

type Values = Readonly<Record<string, string | number>>;

const attributes = (values: Values): string =>
  Object.entries(values)
    .map(([name, value]) => ` ${name}="${escapeXml(String(value))}"`)
    .join('');

export const algorithm = (type: string, parameters: Values = {}): string =>
  `<dgm:alg type="${type}">${Object.entries(parameters)
    .map(([name, value]) => `<dgm:param${attributes({ type: name, val: value })}/>`)
    .join('')}</dgm:alg>`;

/** The second where the diagram runs from right to left. */
export const eitherWay = (usual: string, mirrored: string): string =>
  `<dgm:choose name="way"><dgm:if name="usual" func="var" arg="dir" op="equ" val="norm">${usual}</dgm:if><dgm:else name="mirrored">${mirrored}</dgm:else></dgm:choose>`;

/** The first where an item stands so among its like; `counted` says how. */
export const standing = (counted: string, value: number, yes: string, no: string): string =>
  `<dgm:choose name="${counted}"><dgm:if name="yes" axis="self" ptType="node" func="${counted}" op="equ" val="${value}">${yes}</dgm:if><dgm:else name="no">${no}</dgm:else></dgm:choose>`;

/** What there is for each number of topmost items, from 1 on; the last is for all more. */
export const byCount = (...contents: readonly string[]): string =>
  `<dgm:choose name="count">${contents
    .slice(0, -1)
    .map(
      (content, at) =>
        `<dgm:if name="count${at + 1}" axis="ch" ptType="node" func="cnt" op="lte" val="${at + 1}">${content}</dgm:if>`,
    )
    .join('')}<dgm:else name="more">${contents.at(-1)}</dgm:else></dgm:choose>`;

/** `of` and `from` name places among the members, or among all below with "*" before; without them the room is meant. */
export interface Constraint {
  readonly type: string;
  readonly of?: string;
  readonly by?: string;
  readonly from?: string;
  readonly factor?: number;
  readonly value?: number;
  readonly operator?: 'equ' | 'lte' | 'gte';
}

const target = (name: string | undefined, prefix: 'for' | 'refFor'): Values => {
  if (name === undefined) return {};
  const isDeep = name.startsWith('*');
  return { [prefix]: isDeep ? 'des' : 'ch', [`${prefix}Name`]: isDeep ? name.slice(1) : name };
};

export const constraints = (...all: readonly Constraint[]): string =>
  `<dgm:constrLst>${all
    .map(({ type, of, by, from, factor, value, operator }) => {
      // A member that is said nothing else of is as large as its room.
      const reference = by ?? (of && value === undefined && !operator ? type : undefined);
      return `<dgm:constr${attributes({
        type,
        ...target(of, 'for'),
        ...(reference && { refType: reference }),
        ...target(from, 'refFor'),
        ...(operator && { op: operator }),
        ...(factor !== undefined && { fact: factor }),
        ...(value !== undefined && { val: value }),
      })}/>`;
    })
    .join('')}</dgm:constrLst>`;

/** The same, with what stands at the left at the right where the diagram runs from right to left. */
export function placing(...all: readonly Constraint[]): string {
  const mirrored = all.map(each => {
    const width = all.find(({ type, of }) => type === 'w' && of === each.of)?.factor ?? 1;
    return each.type === 'l'
      ? { ...each, factor: Number((1 - (each.factor ?? 0) - width).toFixed(4)) }
      : each;
  });
  const isSame = mirrored.every((each, at) => each.factor === all[at]!.factor);
  return isSame ? constraints(...all) : eitherWay(constraints(...all), constraints(...mirrored));
}

/** The texts of these places have one size, as large as all of them allow. */
export const sameFont = (first: string, ...others: readonly string[]): readonly Constraint[] => [
  { type: 'primFontSz', of: first, operator: 'equ', value: 65 },
  ...others.map(of => ({ type: 'primFontSz', of, by: 'primFontSz', from: first, operator: 'equ' }) as const),
];

/** The same for each of two places; the texts of the second stay smaller. */
export const headFont = (head: string, text: string): readonly Constraint[] => [
  ...sameFont(head),
  ...sameFont(text),
  { type: 'primFontSz', of: text, by: 'primFontSz', from: head, operator: 'lte', factor: 0.8 },
];

interface Place {
  readonly name: string;
  readonly style?: string;
  readonly content: string;
  /** A preset form; without one it is a mere room. */
  readonly shape?: string;
  /** Attributes of the shape, such as that it isn't seen. */
  readonly look?: Values;
  readonly adjust?: readonly number[];
  /** Points to where the diagram runs. */
  readonly points?: boolean;
  /** Which items it shows: the axis and the type of points, and how many. */
  readonly shows?: Values;
  readonly variables?: string;
}

export const place = ({
  name,
  style,
  content,
  shape,
  look = {},
  adjust = [],
  points = false,
  shows = {},
  variables,
}: Place) => {
  const adjusted = adjust.map((value, at) => `<dgm:adj idx="${at + 1}" val="${value}"/>`).join('');
  const form = (turn: Values) =>
    `<dgm:shape${attributes({ ...turn, ...(shape && { type: shape }) })} r:blip=""${attributes(look)}><dgm:adjLst>${adjusted}</dgm:adjLst></dgm:shape>`;
  const forms = points ? eitherWay(form({}), form({ rot: 180 })) : form({});
  return `<dgm:layoutNode${attributes({ name, ...(style && { styleLbl: style }) })}>${variables ? `<dgm:varLst>${variables}</dgm:varLst>` : ''}${content}${forms}<dgm:presOf${attributes(shows)}/></dgm:layoutNode>`;
};

const margins = constraints(
  ...['tMarg', 'bMarg', 'lMarg', 'rMarg'].map(type => ({ type, by: 'primFontSz', factor: 0.3 })),
);
const shrinks = '<dgm:ruleLst><dgm:rule type="primFontSz" val="5" fact="NaN" max="NaN"/></dgm:ruleLst>';

export const own: Values = { axis: 'self', ptType: 'node' };
/** The item with those below it as bullets. */
export const withBullets: Values = { axis: 'desOrSelf', ptType: 'node' };
export const bulletsOnly: Values = { axis: 'des', ptType: 'node' };

interface TextPlace extends Partial<Omit<Place, 'content'>> {
  readonly parameters?: Values;
}

/** A shape with text, which shrinks until it fits. */
export const text = ({ parameters = {}, ...more }: TextPlace = {}): string =>
  place({
    name: 'node',
    style: 'node1',
    shape: 'rect',
    shows: withBullets,
    variables: '<dgm:bulletEnabled val="1"/>',
    ...more,
    content: algorithm('tx', parameters) + margins + shrinks,
  });

export const each = (content: string, selection: Values = {}): string =>
  `<dgm:forEach${attributes({ axis: 'ch', ptType: 'node', ...selection })}>${content}</dgm:forEach>`;

/** What stands between an item and the next; in a ring also between the last and the first. */
export const between = (content: string, { isRing = false } = {}): string =>
  each(content, { axis: 'followSib', ptType: 'sibTrans', cnt: 1, ...(isRing && { hideLastTrans: 0 }) });

export const gap: string = between(place({ name: 'gap', content: algorithm('sp') }));

const connector = place({
  name: 'arrow',
  style: 'sibTrans2D1',
  shape: 'conn',
  shows: { axis: 'self' },
  content:
    algorithm('conn', { begPts: 'auto', endPts: 'auto' }) +
    constraints(
      { type: 'h', by: 'w', factor: 0.62 },
      { type: 'connDist' },
      { type: 'begPad', by: 'connDist', factor: 0.2 },
      { type: 'endPad', by: 'connDist', factor: 0.2 },
    ),
});

export const arrow: string = between(connector);

/** Shapes with arrows from each to the next, and from the last to the first. */
export const ringOf = (shape: string): string =>
  byCount(each(shape), each(shape + between(connector, { isRing: true })));

/** The line from a parent to an item. */
export const line = (parameters: Values): string =>
  place({
    name: 'line',
    style: 'parChTrans1D2',
    shape: 'conn',
    look: { zOrderOff: -99_999 },
    shows: { axis: 'self' },
    content:
      algorithm('conn', { dim: '1D', endSty: 'noArr', ...parameters }) +
      constraints({ type: 'begPad', value: 0 }, { type: 'endPad', value: 0 }),
  });

/** A room among others, whose members stand where its constraints say. */
export const room = (name: string, limits: readonly Constraint[], ...members: readonly string[]): string =>
  place({ name, content: algorithm('composite') + placing(...limits) + members.join('') });
