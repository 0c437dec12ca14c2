// Edits of masters, layouts and themes, and of what is led from shape to shape.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { Scenario } from './scenarios.ts';

/**
 * Spread into each operation below, also into those on masters and layouts, which name their part
 * by `target` besides.
 */
const at = { slideIndex: 0 };
/**
 * Masters are the default, so an operation on a layout has to pass 'layout' itself.
 */
const target = (partPath: string, kind: 'master' | 'layout' = 'master') => ({ kind, partPath });
/**
 * Paths chosen in advance let later operations of a batch name a part that an earlier one makes.
 * The order of the names has to match the order of the variables: `copy` becomes
 * /ppt/planned/Master.xml. The cast is needed because `map` answers an array of unknown length,
 * not three strings.
 */
const [copy, layout, created] = ['Master', 'Layout', 'Other'].map(name => `/ppt/planned/${name}.xml`) as [
  string,
  string,
  string,
];

const colors = { dk1: '#000000', lt1: '#FFFFFF', accent1: '#112233', accent6: '#445566' };
const look = {
  colorSchemeName: 'A & B',
  colors,
  fontSchemeName: 'C',
  fonts: { heading: 'Georgia', body: 'Arial' },
};
/**
 * One master with the new accent is enough, because a theme given to some slides may leave other
 * masters as they were. The color has to equal accent1 in `colors`; change both together.
 */
const hasColor = ({ masters }: DeckModel) =>
  masters.some(({ theme }) => theme?.colors.accent1?.toUpperCase() === '#112233');

/**
 * The runner in main.ts shows each key in its reports and matches it against `--only`. It merges
 * these records with those of other files, so a key used twice would replace the earlier scenario.
 */
export const designScenarios: Readonly<Record<string, Scenario>> = {
  'theme on all slides': {
    // A deck without slides still yields one operation, with an empty list of slides, so the edit
    // is run and saved there too.
    edit: ({ slides }) => [
      { type: 'deck.applyTheme', ...at, ...look, slideIndices: slides.map(({ index }) => index) },
    ],
    // With no slides there is nothing that has to take on the theme, so an empty deck passes
    // without the color.
    holds: (after, { slides }) => slides.length === 0 || hasColor(after),
  },
  'theme on some slides': {
    // Takes the last slide alone: in a deck of five, index 4. With a single slide, "some" would be
    // the same as "all", so such a deck is skipped.
    edit: ({ slides }) =>
      slides.length > 1
        ? [{ type: 'deck.applyTheme', ...at, ...look, themeName: 'New', slideIndices: [slides.length - 1] }]
        : undefined,
    holds: hasColor,
  },
  'masters and layouts made, named, ordered and deleted': {
    // The order matters: the copied master has to exist before it gets a layout, and the layout
    // before its placeholder, its new name and its slides. `slides.length` is the count before the
    // batch, so in a deck of three the first new slide goes to index 3, and the next one, at 0,
    // moves it to 4.
    edit: ({ masters, slides }): readonly DeckOperation[] => [
      {
        type: 'master.duplicate',
        ...at,
        target: target(masters[0]!.id),
        name: 'Copy & more',
        copyPartPath: copy,
      },
      { type: 'master.create', ...at, target: target(created), name: 'Second' },
      { type: 'master.insertLayout', ...at, target: target(copy), name: 'Mine', layoutPath: layout },
      {
        type: 'layout.insertPlaceholder',
        ...at,
        target: target(layout, 'layout'),
        placeholder: 'content',
        left: 90,
        top: 200,
        width: 400,
        height: 200,
      },
      { type: 'master.rename', ...at, target: target(layout, 'layout'), name: 'Mine <2>' },
      { type: 'deck.insertSlide', ...at, insertIndex: slides.length, layoutPath: layout },
      {
        type: 'deck.insertSlide',
        ...at,
        insertIndex: 0,
        layoutPath: layout,
        newSlide: { legacyLayout: 'Title, content and 2 content', slideCreationId: 77, fromOutline: true },
      },
      { type: 'master.delete', ...at, target: target(created) },
    ],
    // The name has characters that XML must escape, so finding it unchanged shows that it was
    // written and read properly.
    holds: after => after.layouts.some(({ layoutName }) => layoutName === 'Mine <2>'),
  },
  'shapes joined by connectors of each kind': {
    edit: ({ slides }): readonly DeckOperation[] | undefined => {
      if (slides.length === 0) return undefined;
      const box = (shapeId: string, left: number, top: number): DeckOperation => ({
        type: 'shape.insert',
        ...at,
        shapeId,
        shape: { shapeType: 'AUTO_SHAPE', left, top, width: 90, height: 60 },
      });
      // Has no position of its own, only the two shapes and the sites it is tied to.
      const line = (shapeId: string, from: number, to: number): DeckOperation => ({
        type: 'shape.insert',
        ...at,
        shapeId,
        shape: {
          shapeType: 'LINE',
          autoShapeType: 'bentConnector3',
          connectorStart: { shapeId: 'one', site: from },
          connectorEnd: { shapeId: 'two', site: to },
        },
      });
      // Both boxes come before the lines that name them. 'two' moves last, from 300, 200 to 10,
      // 400, when both connectors already hold on to it.
      return [
        box('one', 50, 50),
        box('two', 300, 200),
        line('a', 3, 1),
        line('b', 0, 2),
        { type: 'connector.type', ...at, shapeId: 'b', connectorType: 'curved' },
        { type: 'shape.update', ...at, shapeId: 'two', updates: { left: 10, top: 400 } },
      ];
    },
  },
};
