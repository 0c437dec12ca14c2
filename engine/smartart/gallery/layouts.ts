// The layouts that new diagrams are offered. Each is a definition as files hold it, so other programs lay them out alike.
import { tr } from '#types/tr.ts';
import {
  algorithm,
  arrow,
  between,
  bulletsOnly,
  byCount,
  type Constraint,
  constraints,
  each,
  eitherWay,
  gap,
  headFont,
  line,
  own,
  place,
  placing,
  ringOf,
  room,
  sameFont,
  standing,
  text,
  withBullets,
} from './definition-markup.ts';

/**
 * One entry of the gallery. When it is chosen, `take` parses `definition` into the diagram's
 * layout part and writes `id` and `category` onto the document point.
 */
export interface DiagramLayout {
  /**
   * Also stands in `definition` as its `uniqueId`; `layout` builds both from one name so that they
   * agree.
   */
  readonly id: string;
  readonly label: string;
  readonly category: DiagramCategory;
  /** The `layoutDef` part. */
  readonly definition: string;
  /** The levels of the items that a new diagram begins with; an assistant is "a". */
  readonly samples: readonly (number | 'a')[];
}

/**
 * The keys are written into files, as the category of a definition and on the document point, so
 * they are the format's words and not free to rename. Just the labels are for people.
 */
export const diagramCategories = {
  list: tr('Lists'),
  process: tr('Processes'),
  cycle: tr('Cycles'),
  hierarchy: tr('Hierarchies'),
  relationship: tr('Relationships'),
  matrix: tr('Matrices'),
  pyramid: tr('Pyramids'),
  picture: tr('Pictures'),
} as const;
/**
 * Derived from the keys, so a layout can't be given a category that has no label.
 */
export type DiagramCategory = keyof typeof diagramCategories;

/**
 * Declared once on the root. The pieces from the markup module use the prefixes `dgm` and `r`
 * without declaring them, and couldn't be parsed without this.
 */
const namespaces =
  'xmlns:dgm="http://schemas.openxmlformats.org/drawingml/2006/diagram" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';

/** The outermost place, with the members that its algorithm puts beside each other. */
const whole = (
  how: string,
  limits: readonly Constraint[],
  members: string,
  variables = '<dgm:dir/><dgm:resizeHandles val="exact"/>',
): string => place({ name: 'diagram', variables, content: how + placing(...limits) + members });

/**
 * `content` goes in as it stands, so it has to be well-formed markup with a single outermost
 * place, as `whole` or `place` returns it. Left to the default, a new diagram begins with three
 * items side by side at the top level.
 */
function layout(
  name: string,
  label: string,
  category: DiagramCategory,
  content: string,
  samples: DiagramLayout['samples'] = [0, 0, 0],
): DiagramLayout {
  // The start is spelled out here although `prefix` holds the same text. The gallery list calls
  // this while the module loads, when `prefix`, declared at the end, can't be read yet. The two
  // must stay equal, as `layoutNames` cuts ids by the length of `prefix`.
  const id = `urn:kestro:diagrams:${name}`;
  const definition = `<dgm:layoutDef ${namespaces} uniqueId="${id}"><dgm:title val=""/><dgm:desc val=""/><dgm:catLst><dgm:cat type="${category}" pri="1000"/></dgm:catLst>${content}</dgm:layoutDef>`;
  return { id, label, category, definition, samples };
}

/**
 * The name that `text` gives its place by default. Constraints find places by name, so the two
 * have to agree.
 */
const node = 'node';
/**
 * The algorithm is chosen when the diagram is laid out, by its `dir` variable, so turning a
 * diagram needs no other definition.
 */
const across = eitherWay(algorithm('lin', { linDir: 'fromL' }), algorithm('lin', { linDir: 'fromR' }));
const down = algorithm('lin', { linDir: 'fromT' });
/**
 * `sameDir` starts each row at the same side, where `backAndForth` turns around at the end of a
 * row. `grDir` names the corner that the rows grow from.
 */
const snake = (grDir: string) =>
  algorithm('snake', { grDir, flowDir: 'row', contDir: 'sameDir', off: 'ctr' });
const rows = eitherWay(snake('tL'), snake('tR'));
/**
 * `more` is spread last, so it can add parameters and also replace the two given here.
 */
const ring = (spanAng: number, more: object) => algorithm('cycle', { stAng: 0, spanAng, ...more });
/**
 * The sign of the span sets the sense of rotation: 360 runs clockwise, -360 the other way. Both
 * start at the same angle, so the first item keeps its position when the diagram is turned.
 */
const around = (more = {}) => eitherWay(ring(360, more), ring(-360, more));

/**
 * Without `from` the width is taken from the room, with it from the named place. `width('gap',
 * node, 0.1)` makes a gap 10 wide beside nodes 100 wide. A negative factor, as in the chevrons
 * with -0.1, pulls neighbors over each other. The factor is compared with undefined, so that 0
 * would still be written.
 */
const width = (of: string, from?: string, factor?: number): Constraint => ({
  type: 'w',
  of,
  by: 'w',
  ...(from && { from }),
  ...(factor !== undefined && { factor }),
});
/**
 * `height(node, 'w', node, 0.6)` ties a place to its own width: 100 wide gives 60 high, whatever
 * the room's shape. Without `by` and `from` it follows the height of the room.
 */
const height = (of: string, by: 'w' | 'h' = 'h', from?: string, factor?: number): Constraint => ({
  type: 'h',
  of,
  by,
  ...(from && { from }),
  ...(factor !== undefined && { factor }),
});
/**
 * Has no `of`, so it sets the distance in the room that holds the constraint and not in one of its
 * members. It is measured in widths of the place `from`.
 */
const spacing = (type: 'sp' | 'sibSp', from: string, factor: number): Constraint => ({
  type,
  by: 'w',
  from,
  factor,
});
/** Where a member of a room stands, in parts of the room. */
const box = (of: string, left: number, top: number, wide: number, high: number): readonly Constraint[] => [
  { type: 'l', of, by: 'w', factor: left },
  { type: 't', of, by: 'h', factor: top },
  { type: 'w', of, by: 'w', factor: wide },
  { type: 'h', of, by: 'h', factor: high },
];

/**
 * Shows the item alone, as `details` beside it shows those below. With the default of `text`,
 * these would appear in both.
 */
const heading = (more = {}) => text({ name: 'heading', shows: own, ...more });
/**
 * `more` replaces whole properties. A caller that passes `parameters` loses both given here, which
 * is why the headings above lists repeat `stBulletLvl` and do without the vertical centering.
 */
const details = (more = {}) =>
  text({
    name: 'details',
    style: 'alignAccFollowNode1',
    shows: bulletsOnly,
    parameters: { stBulletLvl: 1, txAnchorVertCh: 'mid' },
    ...more,
  });

/** Managers above their reports; assistants stand between them. */
function chart(isLying: boolean): string {
  // A lying chart joins the right side of a manager to the left side of a report; an upright one
  // joins bottom to top.
  const ends = isLying ? { begPts: 'midR', endPts: 'midL' } : { begPts: 'bCtr', endPts: 'tCtr' };
  // Run with a report as the current item. Of the `parTrans` points before it, a start of -1 with
  // a count of 1 takes the nearest, the one for its link to the manager, so each report gets one
  // line.
  const lines = each(line({ connRout: 'bend', srcNode: node, dstNode: node, ...ends }), {
    axis: 'precedSib',
    ptType: 'parTrans',
    st: -1,
    cnt: 1,
  });
  // Calls the loop named `branch` again with the current report. This is how a definition of fixed
  // length serves a hierarchy of any depth; the reference and the loop's name must match.
  const again = '<dgm:forEach name="again" ref="branch"/>';
  // One case for how a manager's reports hang, read from the `hierBranch` variable. It is a bare
  // `if` and has to stand inside a `choose`.
  const hanging = (branch: string, parameters: Record<string, string>) =>
    `<dgm:if func="var" arg="hierBranch" op="equ" val="${branch}">${algorithm('hierChild', parameters)}</dgm:if>`;
  // Reports below each other, aligned at their left edges. The cases below spread it and override
  // what differs: `l` aligns at the right edges instead, and `hang` adds a second direction.
  const column = { linDir: 'fromT', chAlign: 'l' };
  // Used twice: for reports that have no hanging of their own, and in `whole` for the topmost
  // items. The lying chart stacks from the top either way; its mirroring is done by `hierRoot` in
  // `manager`.
  const row = isLying
    ? algorithm('hierChild', { linDir: 'fromT' })
    : eitherWay(algorithm('hierChild', { linDir: 'fromL' }), algorithm('hierChild', { linDir: 'fromR' }));
  // The first case that fits is taken. A manager starts with `init`, which is none of `l`, `r` and
  // `hang`, so its reports stand in a row until somebody chooses otherwise.
  const ways = isLying
    ? row
    : `<dgm:choose name="ways">${hanging('l', { ...column, chAlign: 'r' })}${hanging('r', column)}${hanging('hang', { ...column, secLinDir: 'fromL', secChAlign: 't' })}<dgm:else>${row}</dgm:else></dgm:choose>`;
  // Takes the children that aren't assistants, while `beside` takes those that are, so no child is
  // drawn twice. The line is written ahead of the report's own branch.
  const below = place({ name: 'reports', content: ways + each(lines + again, { ptType: 'nonAsst' }) });
  const beside = place({
    name: 'assistants',
    content: algorithm('hierChild', { chAlign: 'l' }) + each(lines + again, { ptType: 'asst' }),
  });
  // One item with all below it: its text, then its reports, then its assistants. The text shows
  // just the item, and the empty `variables` drops the bullet setting that `text` has by default.
  const manager = place({
    name: 'manager',
    variables: '<dgm:hierBranch val="init"/>',
    content:
      (isLying
        ? eitherWay(
            algorithm('hierRoot', { hierAlign: 'lCtrCh' }),
            algorithm('hierRoot', { hierAlign: 'rCtrCh' }),
          )
        : algorithm('hierRoot')) +
      // How far reports in a column stand aside.
      constraints(...(isLying ? [] : [{ type: 'alignOff', value: 0.65 }])) +
      text({ shows: own, variables: '' }) +
      below +
      beside,
  });
  // The star makes `target` write `des` for `ch`. Managers nest inside each other, so a plain name
  // would miss their nodes, which lie deeper than direct members.
  const deep = `*${node}`;
  // One size for the nodes of all levels. At a width of 100 they are 50 high, with 25 between a
  // manager and the reports and 15 between neighbors. `*reports` reaches places below the
  // outermost one, so the `spacing` line sets the same 15 for the topmost items.
  const sizes: readonly Constraint[] = [
    { type: 'w', of: deep, by: 'w' },
    { type: 'h', of: deep, by: 'w', from: deep, factor: 0.5 },
    { type: 'sp', of: '*manager', by: 'w', from: deep, factor: 0.25 },
    { type: 'sibSp', of: '*reports', by: 'w', from: deep, factor: 0.15 },
    spacing('sibSp', deep, 0.15),
    ...sameFont(deep),
  ];
  // Loops over the item itself, once. It is there to have a name that `again` can refer to, with a
  // report as the new starting point.
  const branch = `<dgm:forEach name="branch" axis="self" ptType="node">${manager}</dgm:forEach>`;
  // `each(branch)` goes through the topmost items, so several managers without a superior stand
  // beside each other. `orgChart` is added to the usual variables, which have to be repeated
  // because passing any replaces the default.
  return whole(row, sizes, each(branch), '<dgm:orgChart val="1"/><dgm:dir/><dgm:resizeHandles val="exact"/>');
}

/**
 * Reading order: an odd index goes to the right, an index above 1 to the lower row. Where the
 * diagram runs from the right, `placing` turns a left of 0 into 1 - 0 - 0.49 = 0.51 and 0.51 into
 * 0, so the first field changes sides with the second.
 */
const quarters = ['one', 'two', 'three', 'four'];

/**
 * `revDir` lets each row run against the one before, so the arrow from the end of a row leads to
 * the item next to it and not across the whole width.
 */
const backAndForth = (grDir: string) =>
  algorithm('snake', { grDir, flowDir: 'row', contDir: 'revDir', bkpt: 'endCnv' });

/** Above and below a timeline in turns, each with a mark on it. */
const stop = place({
  name: 'stop',
  content:
    algorithm('composite') +
    standing('posOdd', 1, constraints(...stopWith(0)), constraints(...stopWith(0.64))) +
    // Else its members would stand in the middle together.
    place({ name: 'room', content: algorithm('sp') }) +
    text({ name: 'words', style: 'revTx' }) +
    place({ name: 'mark', style: 'node1', shape: 'ellipse', content: algorithm('sp') }),
});

/**
 * `stop` above calls this while the module loads, which works because function declarations are
 * hoisted. `box`, a constant, has to stay declared before `stop`.
 */
function stopWith(top: number): readonly Constraint[] {
  // With a top of 0 the words take 0 to 0.36, with 0.64 they take 0.64 to 1. The band left between
  // is where the timeline puts its track, and the mark lies in its middle, from 0.46 to 0.54. Both
  // sizes of the mark come from the height, so it stays round in a narrow stop. Everything is
  // centered across, so no mirrored set is needed.
  return [
    ...box('room', 0, 0, 1, 1),
    ...box('words', 0.03, top, 0.94, 0.36),
    { type: 'ctrX', of: 'mark', by: 'w', factor: 0.5 },
    { type: 'ctrY', of: 'mark', by: 'h', factor: 0.5 },
    { type: 'w', of: 'mark', by: 'h', factor: 0.08 },
    { type: 'h', of: 'mark', by: 'h', factor: 0.08 },
  ];
}

/**
 * Drawn between an item and the next. The sum picks the shape by the position from the end: of
 * three items the first is followed by a plus and the second, next to last, by the equals sign.
 */
const sign = (shape: string) =>
  between(place({ name: 'sign', style: 'sibTrans2D1', shape, content: algorithm('sp') }));

/** Circles that touch each other below, with their texts above the next smaller one. */
function ringsOf(count: number): readonly Constraint[] {
  // Numbered from 1, like the places `ring1` and `words1` that the nested circles create; the
  // names must match.
  const names = Array.from({ length: count }, (_, at) => `words${at + 1}`);
  return [
    ...names.flatMap((words, at) => {
      // Size and top add up to 1, so all circles end at the bottom edge. For four they are 1 and
      // 0, 0.75 and 0.25, 0.5 and 0.5, 0.25 and 0.75.
      const [size, top] = [1 - at / count, at / count];
      const isInmost = at === count - 1;
      // Of four, the outermost text runs from 0.0625 to 0.2125 and ends above the next circle,
      // which begins at 0.25. The inmost has no circle inside it, so its text is centered: from
      // 0.8125 to 0.9375 in a circle from 0.75 to 1. A single circle counts as inmost.
      const [start, high] = isInmost ? [top + size * 0.25, size * 0.5] : [top + 0.25 / count, 0.6 / count];
      // A circle is narrow near its top, where the outer texts stand, and wide across its middle,
      // where the inmost one does.
      const wide = size * (isInmost ? 0.7 : 0.45);
      // Half of what is left over goes to each side. The second of four is 0.75 wide and starts at
      // 0.125, which is the same seen from either side.
      return [
        ...box(`ring${at + 1}`, (1 - size) / 2, top, size, size),
        ...box(words, (1 - wide) / 2, start, wide, high),
      ];
    }),
    ...sameFont(names[0]!, ...names.slice(1)),
  ];
}

/**
 * Ids must differ, since lookups take the first match. A constraint and the place it sizes are
 * tied by name alone, with a star when the place lies deeper than a direct member, so rename both
 * together. Samples are levels: 0, 1, 1 is a heading with two entries. A layout with fixed fields
 * picks items by position: the one with a title takes item 1 for it and items 2 to 5 for the
 * fields, so it caps the count at 5 and begins with five samples.
 */
export const diagramLayouts: readonly DiagramLayout[] = [
  layout(
    'blocks',
    tr('Blocks'),
    'list',
    whole(
      rows,
      [
        width(node),
        height(node, 'w', node, 0.6),
        width('gap', node, 0.1),
        spacing('sp', 'gap', 1),
        ...sameFont(node),
      ],
      each(text() + gap),
    ),
    [0, 0, 0, 0, 0],
  ),
  layout(
    'list',
    tr('Vertical List'),
    'list',
    whole(
      down,
      [width(node), height(node), height('gap', 'h', node, 0.12), ...sameFont(node)],
      each(text({ shape: 'roundRect' }) + gap),
    ),
  ),
  layout(
    'columns',
    tr('Headings above Lists'),
    'list',
    whole(
      across,
      [width('column'), height('column'), width('gap', 'column', 0.08), ...headFont('*heading', '*details')],
      each(
        room(
          'column',
          [...box('heading', 0, 0, 1, 0.25), ...box('details', 0, 0.25, 1, 0.75)],
          heading(),
          details({ parameters: { stBulletLvl: 1 } }),
        ) + gap,
      ),
    ),
    [0, 1, 1, 0, 1, 1, 0, 1, 1],
  ),
  layout(
    'rows',
    tr('Headings beside Lists'),
    'list',
    whole(
      down,
      [width('row'), height('row'), height('gap', 'h', 'row', 0.1), ...headFont('*heading', '*details')],
      each(
        room(
          'row',
          [...box('heading', 0, 0, 0.34, 1), ...box('details', 0.34, 0.1, 0.66, 0.8)],
          details(),
          heading({ shape: 'roundRect' }),
        ) + gap,
      ),
    ),
    [0, 1, 1, 0, 1, 1, 0, 1, 1],
  ),
  layout(
    'process',
    tr('Process'),
    'process',
    whole(
      across,
      [width(node), height(node, 'w', node, 0.6), width('arrow', node, 0.4), ...sameFont(node)],
      each(text({ shape: 'roundRect' }) + arrow),
    ),
  ),
  layout(
    'steps',
    tr('Chevrons'),
    'process',
    whole(
      across,
      [width(node), height(node, 'w', node, 0.4), width('gap', node, -0.1), ...sameFont(node)],
      each(text({ shape: 'chevron', points: true }) + gap),
    ),
  ),
  layout(
    'pointers',
    tr('Steps beside Lists'),
    'process',
    whole(
      down,
      [width('row'), height('row'), height('gap', 'h', 'row', 0.1), ...headFont('*heading', '*details')],
      each(
        room(
          'row',
          [...box('heading', 0, 0, 0.36, 1), ...box('details', 0.38, 0, 0.62, 1)],
          heading({ shape: 'homePlate', points: true }),
          details(),
        ) + gap,
      ),
    ),
    [0, 1, 1, 0, 1, 1, 0, 1, 1],
  ),
  layout(
    'route',
    tr('Process in Rows'),
    'process',
    whole(
      eitherWay(backAndForth('tL'), backAndForth('tR')),
      [
        width(node),
        height(node, 'w', node, 0.6),
        width('arrow', node, 0.4),
        spacing('sp', 'arrow', 1),
        ...sameFont(node),
      ],
      each(text({ shape: 'roundRect' }) + arrow),
    ),
    [0, 0, 0, 0, 0, 0],
  ),
  layout(
    'track',
    tr('Process on an Arrow'),
    'process',
    whole(
      algorithm('composite'),
      [...box('track', 0, 0, 1, 1), ...box('row', 0.02, 0.3, 0.86, 0.4), ...sameFont('*node')],
      place({ name: 'track', style: 'bgShp', shape: 'rightArrow', points: true, content: algorithm('sp') }) +
        place({
          name: 'row',
          content:
            across +
            constraints(width(node), height(node), width('gap', node, 0.1)) +
            each(text({ shape: 'roundRect' }) + gap),
        }),
    ),
  ),
  layout(
    'timeline',
    tr('Timeline'),
    'process',
    whole(
      algorithm('composite'),
      [...box('track', 0, 0.36, 1, 0.28), ...box('row', 0.02, 0, 0.9, 1), ...sameFont('*words')],
      place({ name: 'track', style: 'bgShp', shape: 'rightArrow', points: true, content: algorithm('sp') }) +
        place({ name: 'row', content: across + constraints(width('stop'), height('stop')) + each(stop) }),
    ),
    [0, 0, 0, 0],
  ),
  layout(
    'sum',
    tr('Sum'),
    'process',
    whole(
      across,
      [
        width(node),
        height(node, 'w', node, 1),
        width('sign', node, 0.5),
        height('sign', 'w', node, 0.5),
        ...sameFont(node),
      ],
      each(text({ shape: 'ellipse' }) + standing('revPos', 2, sign('mathEqual'), sign('mathPlus'))),
    ),
  ),
  layout(
    'falling',
    tr('Vertical Process'),
    'process',
    whole(
      down,
      [width(node), height(node), height('gap', 'h', node, 0.6), ...sameFont(node)],
      each(text({ shape: 'roundRect' }) + gap + arrow),
    ),
  ),
  layout(
    'cycle',
    tr('Cycle'),
    'cycle',
    whole(
      around(),
      [
        width(node),
        height(node, 'w', node, 0.6),
        width('arrow', node, 0.4),
        spacing('sibSp', node, 0.4),
        ...sameFont(node),
      ],
      ringOf(text({ shape: 'roundRect' })),
    ),
    [0, 0, 0, 0, 0],
  ),
  layout(
    'rounds',
    tr('Cycle of Circles'),
    'cycle',
    whole(
      around(),
      [
        width(node),
        height(node, 'w', node, 1),
        width('arrow', node, 0.3),
        spacing('sibSp', node, 0.3),
        ...sameFont(node),
      ],
      ringOf(text({ shape: 'ellipse' })),
    ),
    [0, 0, 0, 0, 0],
  ),
  layout('chart', tr('Organization Chart'), 'hierarchy', chart(false), [0, 'a', 1, 1, 1]),
  layout('tree', tr('Horizontal Hierarchy'), 'hierarchy', chart(true), [0, 1, 2, 2, 1, 2]),
  layout(
    'overlap',
    tr('Overlapping Circles'),
    'relationship',
    whole(
      around(),
      [width(node), height(node, 'w', node, 1), spacing('sibSp', node, -0.3), ...sameFont(node)],
      each(text({ shape: 'ellipse', style: 'vennNode1' })),
    ),
  ),
  layout(
    'chain',
    tr('Circles in a Row'),
    'relationship',
    whole(
      across,
      [width(node), height(node, 'w', node, 1), width('gap', node, -0.2), ...sameFont(node)],
      each(text({ shape: 'ellipse', style: 'vennNode1' }) + gap),
    ),
  ),
  layout(
    'rings',
    tr('Nested Circles'),
    'relationship',
    place({
      name: 'diagram',
      variables: '<dgm:chMax val="5"/><dgm:dir/><dgm:resizeHandles val="exact"/>',
      content:
        algorithm('composite', { ar: 1 }) +
        byCount(...[1, 2, 3, 4, 5].map(count => constraints(...ringsOf(count)))) +
        [1, 2, 3, 4, 5]
          .map(at =>
            each(
              place({
                name: `ring${at}`,
                style: 'node1',
                shape: 'ellipse',
                shows: withBullets,
                content: algorithm('sp'),
              }) + text({ name: `words${at}`, style: 'revTx', look: { hideGeom: 1 } }),
              { st: at, cnt: 1 },
            ),
          )
          .join(''),
    }),
    [0, 0, 0, 0],
  ),
  layout(
    'hub',
    tr('Center and Ring'),
    'relationship',
    whole(
      around({ ctrShpMap: 'fNode' }),
      [
        width('center'),
        height('center', 'w', 'center', 1),
        width(node, 'center'),
        height(node, 'w', node, 1),
        spacing('sp', 'center', 0.45),
        spacing('sibSp', 'center', 0.15),
        ...sameFont('center', node),
      ],
      each(text({ name: 'center', style: 'node0', shape: 'ellipse', shows: own }), { cnt: 1 }) +
        each(
          each(
            each(line({ srcNode: 'center', dstNode: node, begPts: 'auto', endPts: 'auto' }), {
              axis: 'self',
              ptType: 'parTrans',
            }) + each(text({ shape: 'ellipse' }), { axis: 'self' }),
            { ptType: 'all' },
          ),
          { cnt: 1 },
        ) +
        each(text({ shape: 'ellipse' }), { st: 2 }),
    ),
    [0, 1, 1, 1, 1],
  ),
  layout(
    'matrix',
    tr('Four Fields'),
    'matrix',
    whole(
      algorithm('composite', { ar: 1.4 }),
      [
        ...quarters.flatMap((name, at) => box(name, at % 2 ? 0.51 : 0, at > 1 ? 0.51 : 0, 0.49, 0.49)),
        ...sameFont(quarters[0]!, ...quarters.slice(1)),
      ],
      quarters.map((name, at) => each(text({ name, shape: 'roundRect' }), { st: at + 1, cnt: 1 })).join(''),
      '<dgm:chMax val="4"/><dgm:dir/><dgm:resizeHandles val="exact"/>',
    ),
    [0, 0, 0, 0],
  ),
  layout(
    'title',
    tr('Four Fields around a Title'),
    'matrix',
    whole(
      algorithm('composite', { ar: 1.4 }),
      [
        ...quarters.flatMap((name, at) => box(name, at % 2 ? 0.51 : 0, at > 1 ? 0.59 : 0, 0.49, 0.41)),
        ...box('title', 0, 0.43, 1, 0.14),
        ...sameFont(quarters[0]!, ...quarters.slice(1)),
      ],
      each(text({ name: 'title', style: 'alignAccFollowNode1', shape: 'roundRect' }), { cnt: 1 }) +
        quarters.map((name, at) => each(text({ name, shape: 'roundRect' }), { st: at + 2, cnt: 1 })).join(''),
      '<dgm:chMax val="5"/><dgm:dir/><dgm:resizeHandles val="exact"/>',
    ),
    [0, 0, 0, 0, 0],
  ),
  layout(
    'pyramid',
    tr('Pyramid'),
    'pyramid',
    whole(
      algorithm('pyra', { linDir: 'fromT', txDir: 'fromT', pyraLvlNode: 'level' }),
      sameFont('*words'),
      each(
        room(
          'floor',
          [],
          place({
            name: 'level',
            style: 'vennNode1',
            shape: 'trapezoid',
            shows: withBullets,
            content: algorithm('sp'),
          }),
          // From the left edge, bullets would begin beside a slanted side.
          text({
            name: 'words',
            style: 'revTx',
            look: { hideGeom: 1 },
            parameters: { shpTxLTRAlignCh: 'ctr' },
          }),
        ),
      ),
    ),
    [0, 0, 0, 0],
  ),
  layout(
    'pictures',
    tr('Pictures with Captions'),
    'picture',
    whole(
      rows,
      [
        width('card'),
        height('card', 'w', 'card', 0.9),
        width('gap', 'card', 0.1),
        spacing('sp', 'gap', 1),
        ...sameFont('*caption'),
      ],
      each(
        room(
          'card',
          [...box('picture', 0, 0, 1, 0.72), ...box('caption', 0, 0.74, 1, 0.26)],
          place({
            name: 'picture',
            style: 'fgImgPlace1',
            shape: 'roundRect',
            look: { blipPhldr: 1 },
            content: algorithm('sp'),
          }),
          text({ name: 'caption', style: 'revTx' }),
        ) + gap,
      ),
    ),
  ),
  layout(
    'portraits',
    tr('Pictures beside Text'),
    'picture',
    whole(
      down,
      [width('row'), height('row'), height('gap', 'h', 'row', 0.15), ...sameFont('*caption')],
      each(
        room(
          'row',
          [...box('picture', 0, 0, 0.25, 1), ...box('caption', 0.28, 0, 0.72, 1)],
          place({
            name: 'picture',
            style: 'fgImgPlace1',
            shape: 'roundRect',
            look: { blipPhldr: 1 },
            content: algorithm('sp'),
          }),
          text({ name: 'caption', style: 'alignAccFollowNode1' }),
        ) + gap,
      ),
    ),
  ),
];

/** One of ours; nothing for a layout that came with a file. */
export const diagramLayout = (id: string): DiagramLayout | undefined =>
  diagramLayouts.find(each => each.id === id);

/**
 * Must equal the start of the ids made in `layout`; a different length would cut the names
 * wrongly.
 */
const prefix = 'urn:kestro:diagrams:';

/** By which agents know them. */
export const layoutNames: readonly string[] = diagramLayouts.map(({ id }) => id.slice(prefix.length));
/**
 * Turns a name from `layoutNames` back into an id. It doesn't check that such a layout exists:
 * `diagramLayout` then returns undefined, and `setLayout` throws.
 */
export const layoutNamed = (name: string): string => `${prefix}${name}`;
