// The layouts that new diagrams are offered. Each is a definition as files hold it, so other programs lay them out alike.
import { tr } from '#types/tr.ts';

/**
 * Two sources feed each definition: the algorithm and size rules, which decide how things are
 * placed, and the repeated content, which decides what is placed. They are tied together only by
 * the names of layout nodes, so a name must read the same in both.
 */
export interface DiagramLayout {
  readonly id: string;
  readonly label: string;
  readonly category: string;
  /** The `layoutDef` part. */
  readonly definition: string;
}

const namespaces =
  'xmlns:dgm="http://schemas.openxmlformats.org/drawingml/2006/diagram" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';

/**
 * A shape without a type draws nothing. Nodes that only arrange others or keep room free use it.
 */
const unseen = '<dgm:shape r:blip=""><dgm:adjLst/></dgm:shape>';
/**
 * With no axis, presOf ties no item to the node, so it shows no text.
 */
const empty = '<dgm:presOf/><dgm:constrLst/><dgm:ruleLst/>';
/**
 * Values go into the markup as they stand, so they must not hold quotes, ampersands or angle
 * brackets.
 */
const parameters = (values: Readonly<Record<string, string>>) =>
  Object.entries(values)
    .map(([type, val]) => `<dgm:param type="${type}" val="${val}"/>`)
    .join('');
const algorithm = (type: string, values: Readonly<Record<string, string>> = {}) =>
  `<dgm:alg type="${type}">${parameters(values)}</dgm:alg>`;

/** A shape with the text of an item and, as bullets, of those below it. */
const box = (preset: string, axis = 'axis="desOrSelf" ptType="node"') => {
  // Margins grow and shrink with the letters: at a font size of 20, each is 0.3 × 20 = 6.
  const margins = ['tMarg', 'bMarg', 'lMarg', 'rMarg']
    .map(type => `<dgm:constr type="${type}" refType="primFontSz" fact="0.3"/>`)
    .join('');
  // The rule lets the font shrink down to 5 when a text doesn't fit. The default axis gathers an
  // item and its descendants in one box, which suits layouts that repeat only over the topmost
  // items.
  return `<dgm:layoutNode name="node" styleLbl="node1"><dgm:varLst><dgm:bulletEnabled val="1"/></dgm:varLst>${algorithm('tx')}<dgm:shape type="${preset}" r:blip=""><dgm:adjLst/></dgm:shape><dgm:presOf ${axis}/><dgm:constrLst>${margins}</dgm:constrLst><dgm:ruleLst><dgm:rule type="primFontSz" val="5" fact="NaN" max="NaN"/></dgm:ruleLst></dgm:layoutNode>`;
};

/**
 * The count of 1 takes just the nearest transition after an item; without it, an early item would
 * get one piece of content for each transition that follows.
 */
const afterEach = (content: string) =>
  `<dgm:forEach name="between" axis="followSib" ptType="sibTrans" cnt="1">${content}</dgm:forEach>`;
/**
 * It takes part in the layout as spacing only; its size comes from the constraints that name
 * "gap".
 */
const gap = afterEach(`<dgm:layoutNode name="gap">${algorithm('sp')}${unseen}${empty}</dgm:layoutNode>`);
/**
 * The pads take a fifth of the distance between two boxes at either end. With 100 between them,
 * the arrow keeps 20 clear on both sides and is 60 long.
 */
const arrow = `<dgm:layoutNode name="arrow" styleLbl="sibTrans2D1">${algorithm('conn', { begPts: 'auto', endPts: 'auto' })}<dgm:shape type="conn" r:blip=""><dgm:adjLst/></dgm:shape><dgm:presOf axis="self"/><dgm:constrLst><dgm:constr type="h" refType="w" fact="0.62"/><dgm:constr type="connDist"/><dgm:constr type="begPad" refType="connDist" fact="0.2"/><dgm:constr type="endPad" refType="connDist" fact="0.2"/></dgm:constrLst><dgm:ruleLst/></dgm:layoutNode>`;

/**
 * Reads as: `type` of `of` is `factor` times `by` of `from`. So { type: 'w', of: 'gap', from:
 * node, factor: 0.1 } makes a gap 10 wide beside a box 100 wide.
 */
interface Constraint {
  readonly type: string;
  readonly of?: string;
  /**
   * The width unless stated, even where `type` is a height or a spacing.
   */
  readonly by?: string;
  readonly from?: string;
  readonly factor?: number;
}

/** `of` and `from` name layout nodes among the members; without them the whole room is meant. */
const constraints = (...all: readonly Constraint[]) =>
  `${all
    .map(({ type, of, by = 'w', from, factor = 1 }) => {
      const target = of ? ` for="ch" forName="${of}"` : '';
      const source = from ? ` refFor="ch" refForName="${from}"` : '';
      return `<dgm:constr type="${type}"${target} refType="${by}"${source} fact="${factor}"/>`;
    })
    .join('')}<dgm:constr type="primFontSz" for="ch" forName="node" op="equ" val="65"/>`;

/**
 * The axis reaches only the direct children of the document; deeper items appear as bullets inside
 * the boxes of these.
 */
const members = (content: string) =>
  `<dgm:forEach name="items" axis="ch" ptType="node">${content}</dgm:forEach>`;

const room = (rules: string, limits: string, content: string) =>
  `<dgm:layoutNode name="diagram"><dgm:varLst><dgm:dir/><dgm:resizeHandles val="exact"/></dgm:varLst>${rules}${unseen}<dgm:presOf/><dgm:constrLst>${limits}</dgm:constrLst><dgm:ruleLst/>${content}</dgm:layoutNode>`;

/**
 * `box` writes this name out itself. If one changes without the other, the constraints no longer
 * find the boxes.
 */
const node = 'node';
/**
 * The height follows the box's own width, since `by` stays at its default: a factor of 0.6 makes a
 * box 100 wide 60 high.
 */
const sameHeight = (factor: number): Constraint => ({ type: 'h', of: node, from: node, factor });

/**
 * Unlike the other layouts, this one gives a box to items at any depth, by a loop that calls
 * itself by name.
 */
const chart = () => {
  // Counting back from the end, st of -1 with cnt of 1 picks the transition right before the item,
  // the one from its parent. The negative zOrderOff puts lines behind the boxes, and pads without
  // a value let them touch the edges.
  const line = `<dgm:forEach name="lines" axis="precedSib" ptType="parTrans" st="-1" cnt="1"><dgm:layoutNode name="line" styleLbl="parChTrans1D2">${algorithm('conn', { connRout: 'bend', dim: '1D', endSty: 'noArr', begPts: 'bCtr', endPts: 'tCtr', srcNode: node, dstNode: node })}<dgm:shape type="conn" r:blip="" zOrderOff="-99999"><dgm:adjLst/></dgm:shape><dgm:presOf axis="self"/><dgm:constrLst><dgm:constr type="begPad"/><dgm:constr type="endPad"/></dgm:constrLst><dgm:ruleLst/></dgm:layoutNode></dgm:forEach>`;
  // "again" runs the loop named "branch" anew for a child, after the line to it. An item without
  // children has nothing to loop over, which ends the recursion.
  const below = `<dgm:layoutNode name="reports">${algorithm('hierChild')}${unseen}${empty}<dgm:forEach name="below" axis="ch" ptType="node">${line}<dgm:forEach name="again" ref="branch"/></dgm:forEach></dgm:layoutNode>`;
  // The loop over "self" runs once; it is there to give the recursion a name to refer to. The box
  // takes only the item's own text, because those below get boxes of their own.
  const branch = `<dgm:forEach name="branch" axis="self" ptType="node"><dgm:layoutNode name="manager">${algorithm('hierRoot')}${unseen}${empty}${box('rect', 'axis="self"')}${below}</dgm:layoutNode></dgm:forEach>`;
  // These reach for "des" rather than "ch", since boxes lie at many depths. A box 200 wide is 100
  // high, with 50 between levels and 30 between siblings. The sibSp without a target spaces the
  // topmost items.
  const sizes = `<dgm:constr type="w" for="des" forName="node" refType="w"/><dgm:constr type="h" for="des" forName="node" refType="w" refFor="des" refForName="node" fact="0.5"/><dgm:constr type="sp" for="des" forName="manager" refType="w" refFor="des" refForName="node" fact="0.25"/><dgm:constr type="sibSp" for="des" forName="reports" refType="w" refFor="des" refForName="node" fact="0.15"/><dgm:constr type="sibSp" refType="w" refFor="des" refForName="node" fact="0.15"/><dgm:constr type="primFontSz" for="des" forName="node" op="equ" val="65"/>`;
  return room(
    algorithm('hierChild', { linDir: 'fromL' }),
    sizes,
    `<dgm:forEach name="tops" axis="ch" ptType="node">${branch}</dgm:forEach>`,
  );
};

/**
 * The label and category go into the markup unescaped, so both must be valid as attribute values.
 */
const layout = (name: string, label: string, category: string, content: string): DiagramLayout => {
  const id = `urn:kestro:diagrams:${name}`;
  return {
    id,
    label,
    category,
    definition: `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<dgm:layoutDef ${namespaces} uniqueId="${id}"><dgm:title val="${label}"/><dgm:desc val=""/><dgm:catLst><dgm:cat type="${category}" pri="1000"/></dgm:catLst>${content}</dgm:layoutDef>`,
  };
};

/**
 * Boxes ask for the full width of the room, and the algorithm scales everything down to fit, so
 * the ratios between sizes matter more than the sizes. The negative gap of the chevrons makes them
 * overlap: at a width of 100, each starts 10 before the last one ends.
 */
export const diagramLayouts: readonly DiagramLayout[] = [
  layout(
    'blocks',
    tr('Blocks'),
    'list',
    room(
      algorithm('snake', { grDir: 'tL', flowDir: 'row', contDir: 'sameDir', off: 'ctr' }),
      constraints(
        { type: 'w', of: node },
        sameHeight(0.6),
        { type: 'w', of: 'gap', from: node, factor: 0.1 },
        { type: 'sp', from: 'gap' },
      ),
      members(box('rect') + gap),
    ),
  ),
  layout(
    'list',
    tr('Vertical List'),
    'list',
    room(
      algorithm('lin', { linDir: 'fromT' }),
      constraints(
        { type: 'w', of: node },
        { type: 'h', of: node, by: 'h' },
        { type: 'h', of: 'gap', by: 'h', from: node, factor: 0.12 },
      ),
      members(box('roundRect') + gap),
    ),
  ),
  layout(
    'process',
    tr('Process'),
    'process',
    room(
      algorithm('lin', { linDir: 'fromL' }),
      constraints({ type: 'w', of: node }, sameHeight(0.6), {
        type: 'w',
        of: 'arrow',
        from: node,
        factor: 0.4,
      }),
      members(box('roundRect') + afterEach(arrow)),
    ),
  ),
  layout(
    'steps',
    tr('Chevrons'),
    'process',
    room(
      algorithm('lin', { linDir: 'fromL' }),
      constraints({ type: 'w', of: node }, sameHeight(0.4), {
        type: 'w',
        of: 'gap',
        from: node,
        factor: -0.1,
      }),
      members(box('chevron') + gap),
    ),
  ),
  layout(
    'cycle',
    tr('Cycle'),
    'cycle',
    room(
      algorithm('cycle', { stAng: '0', spanAng: '360' }),
      constraints(
        { type: 'w', of: node },
        sameHeight(0.6),
        { type: 'w', of: 'arrow', from: node, factor: 0.25 },
        { type: 'sibSp', from: node, factor: 0.4 },
      ),
      members(box('roundRect') + afterEach(arrow)),
    ),
  ),
  layout('chart', tr('Organization Chart'), 'hierarchy', chart()),
];
