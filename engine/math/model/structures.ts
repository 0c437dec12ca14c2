// What the markup of equations is made of: the arguments of every structure, and which of its elements count as content.

/** The argument elements of each structure, in their order. Those of a matrix stand in its rows. */
const argumentNames: Readonly<Record<string, readonly string[]>> = {
  acc: ['e'],
  bar: ['e'],
  borderBox: ['e'],
  box: ['e'],
  d: ['e'],
  eqArr: ['e'],
  f: ['num', 'den'],
  func: ['fName', 'e'],
  groupChr: ['e'],
  limLow: ['e', 'lim'],
  limUpp: ['e', 'lim'],
  m: ['mr'],
  nary: ['sub', 'sup', 'e'],
  phant: ['e'],
  rad: ['deg', 'e'],
  sPre: ['sub', 'sup', 'e'],
  sSub: ['e', 'sub'],
  sSubSup: ['e', 'sub', 'sup'],
  sSup: ['e', 'sup'],
};

/** Arguments that a flag among the structure's properties hides, by structure and argument. */
const hidingFlags: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  nary: { sub: 'subHide', sup: 'supHide' },
  rad: { deg: 'degHide' },
};

export const isStructure = (name: string): boolean => Object.hasOwn(argumentNames, name);

/** The flag that hides an argument; nothing for those that are always there. */
export const hidingFlag = (structure: string, argument: string): string | undefined =>
  hidingFlags[structure]?.[argument];

/** Text that somebody took out or put in with changes tracked; what was taken out counts as nothing. */
export const removedContent: ReadonlySet<string> = new Set(['del', 'moveFrom']);
export const addedContent: ReadonlySet<string> = new Set(['ins', 'moveTo']);

/** The style of the words that an empty equation shows until somebody writes into it. */
export const isPromptStyle = (style: string | undefined): boolean =>
  style !== undefined && /^(?:PlaceholderText|Platzhaltertext)$/.test(style);

/** How names and children are found, in trees that are read as in those that are written. */
export interface MathTree<Node> {
  readonly nameOf: (node: Node) => string;
  readonly childrenOf: (node: Node, name: string) => readonly Node[];
}

/** The argument elements of a structure in the order in which a caret goes through them. */
export function argumentsIn<Node>(structure: Node, { nameOf, childrenOf }: MathTree<Node>): readonly Node[] {
  const name = nameOf(structure);
  if (name === 'm') return childrenOf(structure, 'mr').flatMap(row => childrenOf(row, 'e'));
  return (isStructure(name) ? argumentNames[name]! : []).flatMap(each => childrenOf(structure, each));
}
