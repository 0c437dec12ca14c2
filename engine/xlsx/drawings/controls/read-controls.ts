// The form controls of a worksheet. Each is told in three places: the sheet names it, a part has its properties, and the
// older drawing has its label.

import type { OfficePackage } from '#core/package/office-package.ts';
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  childElements,
  descendants,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import type { Box } from '#types/scene.ts';
import { markerPoint } from '#xlsx/drawings/marker-point.ts';
import { edgesBox } from '#xlsx/drawings/note-boxes.ts';
import type { CellsFollowed } from '#xlsx/drawings/object-list.ts';
import type { ObjectsOptions } from '#xlsx/drawings/shown-object.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { edgesIn, olderDrawing, olderDrawingPart } from '#xlsx/read/note-shapes.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import {
  type ControlType,
  controlTypes,
  type FormControl,
  type LabelAlign,
  type LabelRun,
  readProperties,
  usualProperties,
} from './form-control.ts';

type Places = Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>;

/** A control without its place, which follows the lines of the sheet. */
interface StoredControl extends Omit<FormControl, 'box'> {
  readonly anchor: XmlNode | undefined;
  readonly olderAnchor: string;
}

/** What was read, and the versions of the parts that it was read from. */
interface Reading {
  readonly controls: readonly StoredControl[];
  readonly from: readonly (readonly [part: string, version: unknown])[];
}

const readings = new WeakMap<XmlNode, Reading>();

/** In the order of the sheet; those of other programs, which have no part of properties, aren't among them. */
export function formControls(
  book: Workbook,
  sheet: Pick<Sheet, 'part'>,
  places: Places,
): readonly FormControl[] {
  return storedControls(book.package, sheet.part).flatMap(({ anchor, olderAnchor, ...control }) => {
    const box = anchorBox(anchor, places) ?? olderBox(olderAnchor, places);
    return box ? [{ ...control, box }] : [];
  });
}

export const hasControls = ({ package: source }: Workbook, { part }: Pick<Sheet, 'part'>): boolean =>
  storedControls(source, part).length > 0;

/** A package changes while a step is under way, so that the parts themselves tell whether a reading still holds. */
function storedControls(source: OfficePackage, sheet: string): readonly StoredControl[] {
  const shell = storedShell(source, sheet);
  if (!shell) return [];
  const known = readings.get(shell);
  if (known?.from.every(([part, version]) => source.has(part) && source.partVersion(part) === version))
    return known.controls;
  const controls = read(source, sheet, shell);
  const older = controls.length > 0 ? olderDrawingPart(source, sheet) : undefined;
  const parts = [...controls.map(({ part }) => part), ...(older ? [older] : [])];
  readings.set(shell, { controls, from: parts.map(part => [part, source.partVersion(part)]) });
  return controls;
}

function read(source: OfficePackage, sheet: string, shell: XmlNode): readonly StoredControl[] {
  if (shell.name === 'dialogsheet') return dialogControls(source, sheet);
  const elements = controlElements(shell);
  if (elements.length === 0) return [];
  const links = new Map(source.relationships(sheet).map(link => [link.id, link]));
  const shapes = new Map(
    descendants(olderDrawing(source, sheet)?.root, 'shape').map(shape => [shapeNumber(shape), shape]),
  );
  return elements.flatMap((element): StoredControl[] => {
    const link = links.get(attr(element, 'id'));
    if (!link?.type.endsWith('/ctrlProp') || link.external || !source.has(link.target)) return [];
    const told = readProperties(source.xml(link.target));
    if (!told) return [];
    const shapeId = attr(element, 'shapeId');
    const shape = shapes.get(shapeId);
    const data = child(shape, 'ClientData');
    const settings = child(element, 'controlPr');
    return [
      {
        ...told,
        shapeId,
        name: attr(element, 'name'),
        label: labelOf(child(shape, 'textbox')),
        align: alignOf(data),
        ...fillOf(shape),
        macro: attrIfAny(settings, 'macro') ?? textContent(child(data, 'FmlaMacro')).trim(),
        part: link.target,
        hidden: /visibility\s*:\s*hidden/i.test(attr(shape, 'style')),
        locked: booleanAttr(settings, 'locked') ?? true,
        prints: booleanAttr(settings, 'print') ?? true,
        anchor: child(settings, 'anchor'),
        follows: followedCells(child(settings, 'anchor'), data),
        olderAnchor: textContent(child(data, 'Anchor')),
      },
    ];
  });
}

/** The dialog itself is drawn as a box with a title, and a field for text as a list without lines. */
const dialogTypes: Readonly<Record<string, ControlType>> = {
  ...Object.fromEntries(controlTypes.map(type => [type.toLowerCase(), type])),
  dialog: 'GBox',
  edit: 'List',
};

/** On sheets that are dialogs of old macros, the older drawing tells all. */
function dialogControls(source: OfficePackage, sheet: string): readonly StoredControl[] {
  const drawing = olderDrawing(source, sheet);
  return descendants(drawing?.root, 'shape').flatMap((shape): StoredControl[] => {
    const data = child(shape, 'ClientData');
    const told = (name: string) => textContent(child(data, name)).trim();
    const kind = attr(data, 'ObjectType').toLowerCase();
    const type = dialogTypes[kind];
    if (!drawing || !type) return [];
    const usual = usualProperties(type);
    const number = (name: string, fallback: number) => Number(told(name) || fallback);
    return [
      {
        type,
        shapeId: shapeNumber(shape),
        name: kind,
        label: labelOf(child(shape, 'textbox')),
        align: alignOf(data),
        ...(kind === 'dialog' ? { fill: '#F0F0F0' } : fillOf(shape)),
        macro: '',
        part: drawing.part,
        hidden: false,
        locked: true,
        prints: true,
        anchor: undefined,
        follows: 'nothing',
        olderAnchor: told('Anchor'),
        properties: {
          ...usual,
          val: number('Val', usual.val),
          max: number('Max', usual.max),
          sel: number('Sel', usual.sel),
          fmlaRange: told('FmlaRange'),
          checked: told('Checked') === '1' ? 'Checked' : 'Unchecked',
          horiz: child(data, 'Horiz') !== undefined,
        },
      },
    ];
  });
}

/** In older drawings, the words say what doesn't follow. */
function followedCells(anchor: XmlNode | undefined, data: XmlNode | undefined): CellsFollowed {
  const follows = (name: string) =>
    anchor
      ? (booleanAttr(anchor, name) ?? false)
      : child(data, name[0]!.toUpperCase() + name.slice(1)) === undefined;
  if (!follows('moveWithCells')) return 'nothing';
  return follows('sizeWithCells') ? 'moveAndSize' : 'move';
}

/** Those for newer programs first; each control once. */
function controlElements(shell: XmlNode): readonly XmlNode[] {
  const found = new Map<string, { readonly element: XmlNode; readonly isChoice: boolean }>();
  const visit = (node: XmlNode, isChoice: boolean) => {
    for (const each of childElements(node)) {
      const id = each.name === 'control' ? attr(each, 'shapeId') : '';
      if (id && (!found.has(id) || (isChoice && !found.get(id)!.isChoice)))
        found.set(id, { element: each, isChoice });
      else if (each.name !== 'control') visit(each, isChoice || each.name === 'Choice');
    }
  };
  for (const each of childElements(shell))
    if (each.name === 'controls' || each.name === 'AlternateContent') visit(each, false);
  return [...found.values()].map(({ element }) => element);
}

/** A shape with a name has that as its id, and its number beside it. */
export const shapeNumber = (shape: XmlNode): string =>
  /^_x0000_s(\d+)$/.exec(attrIfAny(shape, 'spid') ?? attr(shape, 'id'))?.[1] ?? '';

function alignOf(data: XmlNode | undefined): LabelAlign {
  const told = (name: string) => textContent(child(data, name)).trim().toLowerCase();
  const [horizontal, vertical] = [told('TextHAlign'), told('TextVAlign')];
  return {
    horizontal: horizontal === 'center' || horizontal === 'right' ? horizontal : 'left',
    vertical: vertical === 'center' || vertical === 'bottom' ? vertical : 'top',
  };
}

/** A color by its name is one of the desktop's, and doesn't tell what somebody chose. */
function fillOf(shape: XmlNode | undefined): Pick<FormControl, 'fill'> {
  const [fill] = /^#[0-9a-f]{6}/i.exec(attr(shape, 'fillcolor')) ?? [];
  return fill && !/^f/i.test(attr(shape, 'filled')) ? { fill } : {};
}

function labelOf(box: XmlNode | undefined): readonly LabelRun[] {
  const runs: LabelRun[] = [];
  const visit = (node: XmlNode, look: Omit<LabelRun, 'text'>) => {
    for (const each of node.children) {
      if (each.name === '#text') runs.push({ ...look, text: each.text.replace(/\s+/g, ' ') });
      else if (each.name === 'br') runs.push({ ...look, text: '\n' });
      else visit(each, each.name === 'font' ? fontOf(each, look) : look);
    }
  };
  if (box) visit(box, { family: 'Segoe UI', size: 8, color: '#000000' });
  return runs.some(({ text }) => text.trim()) ? trimmed(runs) : [];
}

/** Blanks around the whole text only set the markup into lines. */
function trimmed(runs: readonly LabelRun[]): readonly LabelRun[] {
  const isFilled = ({ text }: LabelRun) => text.trim() !== '';
  const kept = runs.slice(runs.findIndex(isFilled), runs.findLastIndex(isFilled) + 1);
  return kept.map((run, at) => ({
    ...run,
    text: (at === 0 ? run.text.trimStart() : run.text).replace(at === kept.length - 1 ? / +$/ : /$^/, ''),
  }));
}

/** Sizes are told in twentieths of a point. */
function fontOf(font: XmlNode, above: Omit<LabelRun, 'text'>): Omit<LabelRun, 'text'> {
  const size = Number(attr(font, 'size')) / 20;
  const [color] = /^#[0-9a-f]{6}$/i.exec(attr(font, 'color')) ?? [above.color];
  return { family: attr(font, 'face', above.family), size: size > 0 ? size : above.size, color };
}

function anchorBox(anchor: XmlNode | undefined, places: Places): Box | undefined {
  const [from, to] = ['from', 'to'].map(name => child(anchor, name));
  const [start, end] = [from && markerPoint(from, places), to && markerPoint(to, places)];
  return start && end && wholeBox({ ...start, width: end.x - start.x, height: end.y - start.y });
}

function olderBox(anchor: string, places: Places): Box | undefined {
  const edges = edgesIn(anchor);
  return edges && wholeBox(edgesBox(edges, places));
}

const wholeBox = (box: Box): Box | undefined =>
  Object.values(box).every(Number.isFinite) && box.width > 0 && box.height > 0 ? box : undefined;
