// Edits that find something to do in nearly every presentation, one or more for each kind.
import { evenShadow } from '#drawing/effects/even-shadow.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

/**
 * One edit with its checks. `holds` compares opened decks and `spoils` compares stored parts;
 * either can be left out, and then `edit` stands alone.
 */
export interface Scenario {
  /** The operations for a deck; nothing when it has nothing of the kind. */
  readonly edit: (deck: DeckModel) => readonly DeckOperation[] | undefined;
  /** Whether the edit is there once the deck is opened again. */
  readonly holds?: (after: DeckModel, before: DeckModel) => boolean;
  /** What else became different, though it should have stayed. */
  readonly spoils?: (before: PartMap, after: PartMap) => readonly string[];
}

/** A shape of the slides themselves, with the slide that it stands on. */
interface Found {
  readonly slide: Slide;
  readonly shape: SlideShape;
  /**
   * Ready to be spread into an operation, which is why the id is text here, while the shape itself
   * has a number.
   */
  readonly at: { readonly slideIndex: number; readonly shapeId: string };
}

/**
 * Shapes with this id or a higher one are left out by `shapesOf`, and so by all scenarios that
 * search through it. The check for groups taken apart uses the same limit.
 */
const firstDiagramId = 1_500_000_000;

/**
 * Keeps the order of the slides and, within each, that of their shapes; `first` and `last` rely on
 * this. The limit on ids applies before `fits` is asked.
 */
function shapesOf(deck: DeckModel, fits: (shape: SlideShape, slide: Slide) => boolean): Found[] {
  return deck.slides.flatMap(slide =>
    slide.shapes
      .filter(shape => shape.id < firstDiagramId && fits(shape, slide))
      .map(shape => ({ slide, shape, at: { slideIndex: slide.index, shapeId: String(shape.id) } })),
  );
}

const isBox = (shape: SlideShape) => shape.elementTag === 'p:sp';
/**
 * Placeholders are left out where a scenario wants a shape that does not lean on the layout.
 */
const isPlain = (shape: SlideShape) => isBox(shape) && !shape.isPlaceholder;
/**
 * Undefined when no shape fits, so callers must test the result before they use its address.
 */
const first = (deck: DeckModel, fits: (shape: SlideShape, slide: Slide) => boolean): Found | undefined =>
  shapesOf(deck, fits)[0];
/**
 * Searches the whole deck too: the result is on the last slide that has a fitting shape, which
 * need not be the last slide.
 */
const last = (deck: DeckModel, fits: (shape: SlideShape, slide: Slide) => boolean): Found | undefined =>
  shapesOf(deck, fits).at(-1);

/** One pixel, as PNG. */
const pixel =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';

/**
 * The operations of one list build on each other: later ones use ids that earlier ones handed out,
 * and slide indexes as earlier ones left them. Reordering a list can therefore break it.
 */
export const scenarios: Readonly<Record<string, Scenario>> = {
  'text typed': {
    // Covers characters that need escaping in XML, one outside the basic plane, an empty line and
    // a break inside a line.
    edit: deck => {
      const found = first(deck, shape => isBox(shape) && shape.textContent !== '');
      return (
        found && [
          {
            type: 'shape.textLines',
            ...found.at,
            lines: [{ text: 'Typed <&> 😀' }, { text: '' }, { text: 'anew\vhere' }],
          },
        ]
      );
    },
    // Three lines are joined by two line feeds, with nothing between them for the empty one. The
    // '\v' does not split its line. One matching shape anywhere is enough.
    holds: after =>
      after.slides.some(slide =>
        slide.shapes.some(each => each.textContent === 'Typed <&> 😀\n\nanew\vhere'),
      ),
  },
  'text formatted': {
    // Takes the last shape with text, where 'text typed' takes the first.
    edit: deck => {
      const found = last(deck, shape => isBox(shape) && shape.textContent !== '');
      // Each line and run is spread first, so whatever is not named here stays as it was.
      // `themeFontKind` is set to undefined on purpose: otherwise the spread would carry the old
      // theme font along beside 'Georgia'.
      const lines = found?.shape.textLines?.map(line => ({
        ...line,
        align: 'right' as const,
        bulletChar: '•',
        lineSpacingPct: 110,
        runs: line.runs.map(run => ({
          ...run,
          bold: true,
          color: 'theme:accent2|lumMod=75000',
          highlightColor: '#FFFF00',
          underline: true,
          underlineStyle: 'wavy',
          fontName: 'Georgia',
          themeFontKind: undefined as never,
          textOutlineColor: '#112233',
          textOutlineWidthPt: 0.5,
          letterSpacing: 1,
          hyperlink: { kind: 'url' as const, url: 'https://example.org/?a=1&b=2' },
        })),
      }));
      // A shape can be found and still have no text lines; then there is no operation either.
      return found && lines && [{ type: 'shape.textLines', ...found.at, lines }];
    },
  },
  'shape moved and turned': {
    // Up to six shapes of any kind, members of groups included, all get the same box and the same
    // turn.
    edit: deck =>
      shapesOf(deck, () => true)
        .slice(0, 6)
        .map(({ at }) => ({
          type: 'shape.update' as const,
          ...at,
          updates: { left: 12, top: 34, width: 210, height: 99, rotation: 15 },
        })),
  },
  'shape formatted': {
    edit: deck => {
      const found = last(deck, isPlain);
      if (found === undefined) return undefined;
      // Two updates of one shape: the second changes its outline form after fill, line and effects
      // are set, so those have to get along with a new geometry.
      return [
        {
          type: 'shape.update',
          ...found.at,
          updates: {
            name: 'Renamed & "quoted"',
            altText: 'What it shows',
            fill: {
              type: 'gradient',
              gradientAngle: 45,
              gradientStops: [
                { position: 0, color: 'theme:accent1' },
                { position: 1, color: '#00FF00|alpha=50000' },
              ],
            },
            outline: { color: 'theme:accent6', widthPt: 3, dashStyle: 'dash', lineJoin: 'round' },
            shadow: {
              ...evenShadow,
              color: '#000000',
              opacity: 0.4,
              blurPt: 4,
              distPt: 3,
              dirDeg: 45,
              alignment: 'tl',
            },
            glow: { color: 'theme:accent4', radiusPt: 5, opacity: 0.5 },
            softEdgeRadiusPt: 2,
            verticalAlign: 'bottom',
            marginLeftPt: 3,
            autoSize: 'TEXT_TO_FIT_SHAPE',
            autoFitFontScale: 0.9,
            textColumnCount: 2,
            aspectRatioLocked: true,
          },
        },
        {
          type: 'shape.update',
          ...found.at,
          updates: { autoShapeType: 'roundRect', shapeAdjustments: { adj: 30_000 } },
        },
      ];
    },
    // The name is looked for on all slides, and its ampersand and quotes must come back unescaped.
    holds: after => after.slides.some(slide => slide.shapes.some(each => each.name === 'Renamed & "quoted"')),
  },
  'shapes deleted': {
    edit: deck => {
      // Only shapes outside groups: otherwise a group and its own member could both be picked, and
      // the second deletion would aim at something already gone with the first.
      const gone = shapesOf(deck, shape => shape.parentGroupId === undefined).slice(0, 2);
      return gone.map(({ at }) => ({ type: 'shape.delete' as const, ...at }));
    },
  },
  'shapes inserted': {
    // The ids 'a' and 'b' exist for the connector, which names them as its ends; both shapes must
    // therefore be inserted before it. The others need no id, as nothing refers to them.
    edit: deck =>
      deck.slides.length === 0
        ? undefined
        : [
            {
              type: 'shape.insert',
              slideIndex: 0,
              shapeId: 'a',
              shape: {
                shapeType: 'AUTO_SHAPE',
                autoShapeType: 'ellipse',
                left: 50,
                top: 50,
                width: 90,
                height: 60,
                textContent: 'New',
              },
            },
            {
              type: 'shape.insert',
              slideIndex: 0,
              shapeId: 'b',
              shape: {
                shapeType: 'TEXT_BOX',
                left: 200,
                top: 50,
                width: 90,
                height: 60,
                textContent: 'One\nTwo',
                fontBold: true,
                fontSizePt: 11,
              },
            },
            {
              type: 'shape.insert',
              slideIndex: 0,
              shape: {
                shapeType: 'PICTURE',
                left: 300,
                top: 50,
                width: 90,
                height: 60,
                imageData: pixel,
                altText: 'A dot',
              },
            },
            {
              type: 'shape.insert',
              slideIndex: 0,
              shape: {
                autoShapeType: 'straightConnector1',
                left: 140,
                top: 80,
                width: 60,
                height: 0,
                connectorStart: { shapeId: 'a', site: 6 },
                connectorEnd: { shapeId: 'b', site: 1 },
                outline: { tailEnd: { type: 'triangle' } },
              },
            },
            {
              type: 'shape.insert',
              slideIndex: 0,
              shape: {
                left: 10,
                top: 200,
                width: 100,
                height: 50,
                children: [
                  { shape: { width: 40, height: 50 } },
                  {
                    shape: {
                      shapeType: 'TEXT_BOX',
                      left: 50,
                      width: 50,
                      height: 50,
                      textContent: 'In a group',
                    },
                  },
                ],
              },
            },
          ],
    // Seven, not five: ellipse, text box, picture and connector make four, the group is the fifth,
    // and its two children are listed beside it.
    holds: (after, before) => after.slides[0]!.shapes.length === before.slides[0]!.shapes.length + 7,
  },
  'slides inserted, copied, moved and deleted': {
    // With three slides: the insertion makes four, the copy of slide 1 (the old first one) makes
    // five. The order must then name each of 0 to 4 once, and [1, 2, 3, 0, 4] does. The deletion
    // leaves four. An empty deck only gets the new slide.
    edit: deck => [
      {
        type: 'deck.insertSlide',
        slideIndex: 0,
        insertIndex: 0,
        layoutIndex: 0,
        placeholderText: { title: 'New', ctrTitle: 'New' },
      },
      ...(deck.slides.length > 0
        ? ([
            { type: 'deck.duplicateSlide', slideIndex: 1 },
            {
              type: 'deck.reorderSlides',
              slideIndex: 0,
              order: [...deck.slides.map((_, index) => index + 1), 0, deck.slides.length + 1],
            },
            { type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: [0] },
          ] as const)
        : []),
    ],
    // Insertion and copy add two, the deletion takes one away. For an empty deck the single
    // insertion gives the same difference.
    holds: (after, before) => after.slides.length === before.slides.length + 1,
  },
  'layout changed': {
    // The step of 3 spreads the slides over the layouts: with eleven of them, slides 0, 1 and 2
    // get 1, 4 and 7. The remainder keeps the index in range when there are fewer. A deck with
    // slides must have at least one layout here.
    edit: deck =>
      deck.slides.slice(0, 3).map((_, slideIndex) => ({
        type: 'deck.changeLayout' as const,
        slideIndex,
        layoutPath: deck.layouts[(slideIndex * 3 + 1) % deck.layouts.length]!.partPath,
      })),
  },
  'pictures changed': {
    edit: deck => {
      // A 'p:pic' with media is left out, so that no film has its picture replaced.
      const pictures = shapesOf(deck, ({ elementTag, media }) => elementTag === 'p:pic' && !media);
      return pictures.length === 0
        ? undefined
        : pictures
            .slice(0, 3)
            .map(({ at }) => ({ type: 'picture.replace' as const, ...at, imageData: pixel }));
    },
  },
  'slides reset': {
    // Only the first five slides are reset; the check still goes over all of them.
    edit: deck =>
      deck.slides.slice(0, 5).map((_, slideIndex) => ({ type: 'slide.reset' as const, slideIndex })),
    // A reset may add shapes to a slide but must not lose one, hence "at least as many" and not
    // "equal".
    holds: (after, before) =>
      after.slides.every((slide, index) => slide.shapes.length >= before.slides[index]!.shapes.length),
  },
  'backgrounds and flags set': {
    // In a deck with one slide, both backgrounds go to that slide, one after the other.
    edit: deck =>
      deck.slides.length === 0
        ? undefined
        : [
            { type: 'slide.background', slideIndex: 0, fill: { type: 'solid', color: 'theme:accent3' } },
            {
              type: 'slide.background',
              slideIndex: deck.slides.length - 1,
              fill: { type: 'picture', imageData: pixel },
            },
            { type: 'slide.hidden', slideIndex: 0, hidden: true },
            { type: 'slide.masterShapes', slideIndex: 0, hidden: true },
            { type: 'slide.resetColorOverride', slideIndex: 0 },
            { type: 'slide.backgroundStyle', slideIndex: 0, idx: 1002, color: 'tx2' },
          ],
    // An empty deck has no first slide, but for that one `edit` returns undefined.
    holds: after => after.slides[0]!.hidden,
  },
  'comments written': {
    edit: deck => {
      if (deck.slides.length === 0) return undefined;
      const author = { name: 'Ann & Co.' };
      // Without a 'p:sp' shape in the deck, the comments go to slide 0 and `about` stays
      // undefined, which spreads to nothing: the second comment then has no shape.
      const shape = last(deck, isBox);
      const slideIndex = shape?.at.slideIndex ?? 0;
      // The ids are chosen here, so that the answer, the resolving and the deletion can name
      // comments that the same list has only just added.
      const [one, two] = ['{0A000000-0000-0000-0000-000000000001}', '{0A000000-0000-0000-0000-000000000002}'];
      const about = shape && { shapeId: shape.at.shapeId };
      return [
        {
          type: 'comment.add',
          slideIndex,
          text: 'Why?\nAnd how?',
          author,
          id: one,
          place: { left: 9, top: 9 },
        },
        { type: 'comment.add', slideIndex, text: 'gone', author, id: two, ...about },
        { type: 'comment.answer', slideIndex, commentId: one, text: 'Because <', author },
        { type: 'comment.resolve', slideIndex, commentId: one, resolved: true },
        { type: 'comment.delete', slideIndex, commentId: two },
      ];
    },
    // State, text and first answer must all be right on one and the same comment; spread over
    // several they do not count. A slide without comments is treated as having an empty list.
    holds: after =>
      after.slides.some(({ comments = [] }) =>
        comments.some(({ resolved, text, replies: [answer] }) =>
          [resolved, text === 'Why?\nAnd how?', answer?.text === 'Because <'].every(Boolean),
        ),
      ),
  },
  'notes written': {
    // The line is added behind the notes that are there. Without earlier notes the text begins
    // with the line feed, so index 1 is the S of "Say". Slides 0, 2, 4 and so on also get a bold
    // mark; for the others the spread of `false` adds nothing.
    edit: deck =>
      deck.slides.map((slide, slideIndex) => ({
        type: 'slide.notes' as const,
        slideIndex,
        text: `${slide.notes?.text ?? ''}\nSay this & that.`,
        ...(slideIndex % 2 === 0 && { marks: [{ start: 1, end: 4, bold: true as const }] }),
      })),
    // A slide without notes fails the check, since undefined counts as false.
    holds: after => after.slides.every(slide => slide.notes?.text.endsWith('Say this & that.')),
  },
  'sections, shows and masters': {
    // The two counts add up to the number of slides: five become 1 and 4. The lower bound of 0
    // keeps an empty deck from giving -1.
    edit: deck => [
      {
        type: 'deck.sections',
        slideIndex: 0,
        sections: [
          { name: 'A & B', slideCount: 1 },
          { name: 'Rest', slideCount: Math.max(0, deck.slides.length - 1) },
        ],
      },
      { type: 'deck.customShows', slideIndex: 0, shows: [{ name: 'Short <one>', slideIndexes: [0] }] },
      { type: 'deck.ensureNotesMaster', slideIndex: 0 },
      { type: 'presentation.ensureHandoutMaster', slideIndex: 0 },
    ],
  },
  'table inserted and filled': {
    // The frame id 't' ties the three steps together. The text goes into the one cell that was
    // inserted empty, and the last step then hands over a smaller grid of another shape.
    edit: deck =>
      deck.slides.length === 0
        ? undefined
        : [
            {
              type: 'table.insert',
              slideIndex: 0,
              frameId: 't',
              table: {
                left: 20,
                top: 20,
                width: 400,
                height: 120,
                values: [
                  ['A', 'B <&>', 'C'],
                  ['1', '', '3'],
                ],
              },
            },
            {
              type: 'table.cellText',
              slideIndex: 0,
              frameId: 't',
              cells: [{ row: 1, column: 1, lines: [{ text: '2' }] }],
            },
            { type: 'table.values', slideIndex: 0, frameId: 't', values: [['a'], ['b'], ['c', 'd']] },
          ],
    // Three rows and three columns at most became three rows of two: the longest row, ['c', 'd'],
    // sets the width and the short ones end in an empty cell. The inserted table is expected as
    // the last shape of the slide.
    holds: after => {
      const table = after.slides[0]!.shapes.at(-1)!.tableData!;
      return table.rowData.map(row => row.cells.map(cell => cell.text).join()).join(';') === 'a,;b,;c,d';
    },
  },
  'tables restructured and styled': {
    edit: deck =>
      shapesOf(deck, shape => shape.tableData !== undefined).flatMap(({ at, shape }) => {
        // The sizes are those from before the edit, which is what the sources of the new structure
        // count in.
        const { rowData, columnWidths } = shape.tableData!;
        const frame = { slideIndex: at.slideIndex, frameId: at.shapeId };
        // Names the old rows or columns in their order: lines(3) gives the sources 0, 1 and 2. A
        // source of null beside them stands for a new one.
        const lines = (count: number) => Array.from({ length: count }, (_, source) => ({ source }));
        // The structure comes first because it makes room: a table of 2 rows and 3 columns becomes
        // 3 by 4, and even a single cell becomes 2 by 2. So the merge of 2 by 2 and the cell at
        // row 1, column 1 exist in each table.
        return [
          {
            type: 'table.structure' as const,
            ...frame,
            rows: [...lines(rowData.length), { source: null }],
            columns: [{ source: null }, ...lines(columnWidths.length)],
          },
          { type: 'table.structure' as const, ...frame, merge: { row: 0, column: 0, rows: 2, columns: 2 } },
          { type: 'table.properties' as const, ...frame, properties: { firstCol: true, bandRow: false } },
          { type: 'table.geometry' as const, ...frame, columnWidths: [50, null], rowHeights: [30] },
          {
            type: 'table.cellStyle' as const,
            ...frame,
            cells: [{ row: 1, column: 1 }],
            style: {
              fill: { type: 'solid' as const, color: 'theme:accent2' },
              verticalAlign: 'middle' as const,
              marginLeftEmu: 50_000,
              bevel: 'cross',
              borders: { left: { color: '#FF0000', widthPt: 2, dashStyle: 'dash' }, noneTop: true },
            },
          },
        ];
      }),
  },
  'shapes grouped, ordered and taken apart': {
    edit: deck =>
      deck.slides.flatMap(slide => {
        // Only shapes that may be grouped: outside other groups, not locked against it, and wider
        // than zero.
        const free = slide.shapes.filter(
          shape =>
            isPlain(shape) && shape.parentGroupId === undefined && !shape.locks?.group && shape.width > 0,
        );
        // The set drops an id that occurs twice on a slide, so that the group does not name a
        // member twice. At most three are taken.
        const shapeIds = [...new Set(free.map(shape => String(shape.id)))].slice(0, 3);
        const at = { slideIndex: slide.index };
        // One shape makes no group, so such a slide adds nothing to the list.
        if (shapeIds.length < 2) return [];
        // The clone has to come before the ungrouping, as its source 'g' is gone afterwards; the
        // copy 'h' stays a group. The ids 'g' and 'h' return on each slide, where `slideIndex`
        // tells them apart. `toReversed` leaves `shapeIds` itself in its order for the grouping.
        return [
          { type: 'shape.arrange' as const, ...at, shapeId: shapeIds[0]!, move: 'front' as const },
          { type: 'slide.orderShapes' as const, ...at, order: shapeIds.toReversed() },
          { type: 'shape.group' as const, ...at, shapeIds, groupId: 'g' },
          {
            type: 'shape.update' as const,
            ...at,
            shapeId: 'g',
            updates: { rotation: 30, width: 300, height: 200, flipH: true },
          },
          {
            type: 'shape.clone' as const,
            ...at,
            sourceShapeId: 'g',
            shapeId: 'h',
            translation: { x: 9, y: 9 },
          },
          { type: 'shape.ungroup' as const, ...at, shapeId: 'g' },
        ];
      }),
  },
  'groups of the file taken apart': {
    // Only outermost groups are named; a group inside another is not.
    edit: deck =>
      shapesOf(deck, shape => shape.shapeType === 'GROUP' && shape.parentGroupId === undefined).map(
        ({ at }) => ({
          type: 'shape.ungroup' as const,
          ...at,
        }),
      ),
    holds: (after, before) =>
      after.slides.every((slide, index) => {
        // Groups are left out, as they are what disappears; everything else below the id limit
        // must still be there.
        const left = before.slides[index]!.shapes.filter(
          shape => shape.shapeType !== 'GROUP' && shape.id < firstDiagramId,
        );
        // Shapes are matched by id, since their order and position in the list may change when a
        // group goes. Taking a group apart must therefore keep the ids of its members.
        const seen = new Map(slide.shapes.map(shape => [shape.id, shape]));
        return left.every(({ id, left: x, top, width, rotation = 0 }) => {
          const now = seen.get(id);
          // Compares left, top, width and turn, where a missing turn counts as 0. A shape that
          // went from 100 to 103 passes, one that went to 104 does not.
          const moved = [x - now!.left, top - now!.top, width - now!.width, rotation - (now!.rotation ?? 0)];
          // A turned group that was stretched has no exact counterpart outside.
          return moved.every(distance => Math.abs(distance) < 4);
        });
      }),
  },
  'shapes copied to another slide': {
    // The target is the next slide, and the last slide wraps round: of three, 0 goes to 1, 1 to 2
    // and 2 to 0. In a deck with one slide the copy lands beside its source.
    edit: deck =>
      shapesOf(deck, shape => shape.parentGroupId === undefined && !shape.isPlaceholder)
        .slice(0, 12)
        .map(({ at }) => ({
          type: 'shape.clone' as const,
          slideIndex: (at.slideIndex + 1) % deck.slides.length,
          source: { slideIndex: at.slideIndex },
          sourceShapeId: at.shapeId,
        })),
  },
  'lists, fields, links and cleared looks': {
    edit: deck => {
      // At least one line is required, because the range below would otherwise end at -1.
      const found = shapesOf(deck, shape => isBox(shape) && (shape.textLines?.length ?? 0) > 0).slice(0, 4);
      return found.flatMap(({ at, shape }) => {
        // First and last paragraph, both included: three lines give [0, 2], a single one gives [0,
        // 0].
        const all = [0, shape.textLines!.length - 1] as const;
        // Later steps meet what earlier ones left: the bullet goes to a paragraph that was just
        // numbered, the field is set and then given as null, and the clearing comes last so that
        // it finds looks to clear.
        return [
          {
            type: 'text.list' as const,
            ...at,
            paragraphs: all,
            list: { kind: 'number' as const, scheme: 'arabicPeriod', startAt: 3 },
          },
          {
            type: 'text.list' as const,
            ...at,
            paragraphs: [0, 0] as const,
            list: { kind: 'bullet' as const, char: '•', font: 'Arial' },
          },
          { type: 'text.direction' as const, ...at, paragraphs: all, rtl: true },
          { type: 'text.language' as const, ...at, lang: 'de-DE', noProof: false },
          {
            type: 'text.misspelt' as const,
            slideIndex: at.slideIndex,
            texts: [
              { shapeId: at.shapeId, paragraphs: [{ paragraph: 0, misspelt: [{ start: 1, end: 3 }] }] },
            ],
          },
          { type: 'text.field' as const, ...at, field: 'slidenum' },
          { type: 'text.field' as const, ...at, field: null },
          {
            type: 'shape.hyperlink' as const,
            ...at,
            scope: 'click' as const,
            link: { kind: 'slide' as const, slideIndex: 0 },
          },
          {
            type: 'shape.clearFormatting' as const,
            ...at,
            kinds: ['fill', 'line', 'effects', 'text'] as const,
          },
        ];
      });
    },
  },
  'size and properties set': {
    // Needs nothing from the deck, so it is the same list for each one, even without slides.
    edit: () => [
      { type: 'presentation.slideSize', slideIndex: 0, width: 720, height: 405 },
      {
        type: 'presentation.properties',
        slideIndex: 0,
        core: { title: 'A & B' },
        custom: { set: [{ name: 'Kind', kind: 'lpwstr', value: '<x>' }] },
      },
    ],
    holds: after => after.dimensions.width === 720,
  },
};
