// What can be done with a diagram as a plain record, which all editors take alike.

import { fontChecks } from '#charts/edit/element-checks.ts';
import { record } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  must,
  oneOf,
  optional,
  optionalString,
  requireBoolean,
  requireNumber,
  requirePositive,
  requireString,
} from '#core/checks/value-checks.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';
import { formatChecks } from '#shapes/format/write-format.ts';
import {
  addItem,
  type Branch,
  branches,
  deleteItem,
  demoteItem,
  type ItemPlace,
  itemPlaces,
  moveItem,
  promoteItem,
  setBranch,
} from '#smartart/data/move-items.ts';
import { type DiagramItem, outlineItems, setOutline } from '#smartart/data/outline.ts';
import { setText } from '#smartart/data/stored-items.ts';
import { diagramLayouts } from '#smartart/gallery/layouts.ts';
import { diagramColors, diagramStyles } from '#smartart/gallery/looks.ts';
import type { Box } from '#types/scene.ts';
import type { Draft } from './draft.ts';
import { changeItemLook, fillWithPicture, type ItemLook, scaleItem } from './item-look.ts';
import { type DiagramLetters, formatLetters } from './letters.ts';
import { changeDiagramShape, frameOfBox } from './one-shape.ts';
import { typePlainText } from './type-into-place.ts';
import { resetLooks, setColors, setDirection, setLayout, setStyle } from './whole-diagram.ts';

/** Items are named by their ids. */
export type DiagramEdit =
  | {
      readonly do: 'add';
      readonly item?: string;
      readonly place: ItemPlace;
      readonly text?: string;
      /** What the item that is named keeps of its own text. */
      readonly kept?: string;
    }
  | { readonly do: 'text'; readonly item: string; readonly text: string }
  /** Typed into a shape, by the id that it has in the drawing: the text of all items that it shows. */
  | { readonly do: 'type'; readonly shape: string; readonly text: string }
  | { readonly do: 'delete' | 'demote' | 'promote' | 'up' | 'down'; readonly item: string }
  | { readonly do: 'branch'; readonly item: string; readonly branch: Branch }
  | { readonly do: 'look'; readonly item: string; readonly look: ItemLook }
  /** Of all texts, those in one shape, by its id in the drawing, or that of one item. */
  | ({
      readonly do: 'letters';
      readonly shape?: string | undefined;
      readonly item?: string | undefined;
    } & DiagramLetters)
  /** Fills a shape, by its id in the drawing. */
  | { readonly do: 'picture'; readonly shape: string; readonly picture: FillWithPicture }
  | { readonly do: 'scale'; readonly item: string; readonly by: number }
  /** Moves a shape, by its id in the drawing, and makes it larger or smaller. Both boxes count in the same unit. */
  | { readonly do: 'place'; readonly shape: string; readonly from: Box; readonly to: Box }
  | { readonly do: 'items'; readonly items: readonly DiagramItem[] }
  | { readonly do: 'layout' | 'style' | 'colors'; readonly id: string }
  | { readonly do: 'direction'; readonly fromRight: boolean }
  | { readonly do: 'reset' };

type Kind = DiagramEdit['do'];

const ofItem = { item: requireString };
const idOf = (known: readonly { readonly id: string }[]) => ({ id: oneOf(...known.map(({ id }) => id)) });

const step = must((value): value is 1 | -1 => value === 1 || value === -1, 'must be 1 or -1');
const { fill, outline, autoShapeType } = formatChecks;
const itemLook = { fill, outline, autoShapeType };
const box = record({ x: requireNumber, y: requireNumber, width: requirePositive, height: requirePositive });

const fields: Readonly<Record<Kind, Readonly<Record<string, Check>>>> = {
  add: { item: optionalString, place: oneOf(...itemPlaces), text: optionalString, kept: optionalString },
  text: { ...ofItem, text: requireString },
  type: { shape: requireString, text: requireString },
  delete: ofItem,
  demote: ofItem,
  promote: ofItem,
  up: ofItem,
  down: ofItem,
  branch: { ...ofItem, branch: oneOf(...branches) },
  look: { ...ofItem, look: record(itemLook) },
  letters: {
    shape: optionalString,
    item: optionalString,
    look: optional(record(fontChecks)),
    grows: optional(step),
  },
  picture: { shape: requireString, picture: fill },
  scale: { ...ofItem, by: requirePositive },
  place: { shape: requireString, from: box, to: box },
  items: { items: outlineItems },
  layout: idOf(diagramLayouts),
  style: idOf(diagramStyles),
  colors: idOf(diagramColors),
  direction: { fromRight: requireBoolean },
  reset: {},
};

/** An edit from outside. */
export const diagramEdit: Check = (errors, value, path) => {
  const kind = isRecord(value) ? value.do : undefined;
  oneOf(...Object.keys(fields))(errors, kind, `${path}.do`);
  if (typeof kind === 'string' && Object.hasOwn(fields, kind))
    record({ do: requireString, ...fields[kind as Kind] })(errors, value, path);
};

/** Changes the data, and the parts beside it; answers the id of a new item. */
export function applyEdit(draft: Draft, edit: DiagramEdit): string | undefined {
  const { items, root } = draft;
  switch (edit.do) {
    case 'add': {
      const beside = edit.item === undefined ? undefined : items.find(edit.item);
      const made = addItem(items, beside, edit.place);
      if (beside && edit.kept !== undefined) setText(beside, edit.kept);
      if (edit.text) setText(made, edit.text);
      return made.id;
    }
    case 'text':
      setText(items.find(edit.item), edit.text);
      break;
    case 'type':
      typePlainText(draft, edit.shape, edit.text);
      break;
    case 'delete':
      deleteItem(items.find(edit.item));
      break;
    case 'demote':
      demoteItem(items.find(edit.item));
      break;
    case 'promote':
      promoteItem(items.find(edit.item));
      break;
    case 'up':
    case 'down':
      moveItem(items.find(edit.item), edit.do);
      break;
    case 'branch':
      setBranch(root, items.find(edit.item), edit.branch);
      break;
    case 'look':
      changeItemLook(draft, edit.item, edit.look);
      break;
    case 'letters':
      formatLetters(draft, edit, edit);
      break;
    case 'picture':
      fillWithPicture(draft, edit.shape, edit.picture);
      break;
    case 'scale':
      scaleItem(draft, edit.item, edit.by);
      break;
    case 'place':
      changeDiagramShape(draft, edit.shape, () => {}, [frameOfBox(edit.from), frameOfBox(edit.to)]);
      break;
    case 'items':
      setOutline(items, edit.items);
      break;
    case 'layout':
      setLayout(draft, edit.id);
      break;
    case 'style':
      setStyle(draft, edit.id);
      break;
    case 'colors':
      setColors(draft, edit.id);
      break;
    case 'direction':
      setDirection(draft, edit.fromRight);
      break;
    case 'reset':
      resetLooks(draft);
      break;
  }
  return undefined;
}
