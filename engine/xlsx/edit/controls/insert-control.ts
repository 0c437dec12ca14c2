// New form controls. Each is written in four places, which know it by one number.
import { attribute, attributeEntries, removeAttribute } from '#core/lossless/attributes.ts';
import { indexInOrder } from '#core/lossless/child-order.ts';
import { create, renamed } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import {
  type ControlProperties,
  type ControlType,
  type FormControl,
  type LabelRun,
  usualProperties,
} from '#xlsx/drawings/controls/form-control.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { ensureDrawing } from '#xlsx/edit/objects/ensure-drawing.ts';
import { editOlderDrawing } from '#xlsx/edit/older-shapes/older-drawing.ts';
import { anchorText, type ShapeAnchor } from '#xlsx/edit/older-shapes/shape-anchor.ts';
import { shapeBlockSize } from '#xlsx/edit/older-shapes/shape-numbers.ts';
import { placeStyle } from '#xlsx/edit/older-shapes/shape-place.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { anchorOfBox, inPixels, markersOf } from './change-controls.ts';
import { setAttributes, setClientData } from './control-markup.ts';
import { controlsOf } from './set-control.ts';
import { olderType } from './stored-properties.ts';

/**
 * The type and the box have to be given; filledIn supplies whatever else is left out before
 * anything is written.
 */
export interface NewControl {
  readonly type: ControlType;
  /** In points of the sheet. */
  readonly box: Box;
  /**
   * These replace the usual properties of the type as a whole. They are not merged with them, so a
   * caller has to give a complete set.
   */
  readonly properties?: ControlProperties;
  /** Without one, a control that has a label shows its name. */
  readonly label?: readonly LabelRun[];
  /**
   * An empty text counts as no macro: neither the older shape nor the sheet's entry then mentions
   * one.
   */
  readonly macro?: string;
  /**
   * Without it, a button is centred both ways, a group box or a label starts at the top left, and
   * other types stand left and in the middle.
   */
  readonly align?: FormControl['align'];
}

/**
 * The first half of a new control's name. insertOne adds a number, and freeName a second one if
 * the result is in use.
 */
const names: Readonly<Record<ControlType, string>> = {
  Button: tr('Button'),
  CheckBox: tr('Check Box'),
  Drop: tr('Drop Down'),
  GBox: tr('Group Box'),
  Label: tr('Label'),
  List: tr('List Box'),
  Radio: tr('Option Button'),
  Scroll: tr('Scroll Bar'),
  Spin: tr('Spinner'),
};

/**
 * Types that show their name when no label is given. A label that the caller gives is written for
 * other types too, as this set decides the default alone.
 */
const labelled = new Set<ControlType>(['Button', 'CheckBox', 'GBox', 'Label', 'Radio']);
/**
 * The size is in points. The older drawing stores twenty times that, so 8 becomes 160 in the font
 * element.
 */
const usualFont = { family: 'Segoe UI', size: 8, color: '#000000' };

/**
 * Serves twice: as the namespace of the control's own part and as the x14 prefix that the sheet's
 * entry requires.
 */
const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const main = 'http://schemas.openxmlformats.org/drawingml/2006/main';
const drawings = 'http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing';
const compatibility = 'http://schemas.openxmlformats.org/markup-compatibility/2006';
const partType = 'application/vnd.ms-excel.controlproperties+xml';

/**
 * The id has to stay equal to the one inside the markup and to the "#_x0000_t201" that olderShape
 * writes, as the shapes refer to their type by it.
 */
const shapeType = {
  id: '_x0000_t201',
  markup:
    '<v:shapetype xmlns:v="v" xmlns:o="o" id="_x0000_t201" coordsize="21600,21600" o:spt="201" path="m,l,21600r21600,l21600,xe"><v:stroke joinstyle="miter"/><v:path shadowok="f" o:extrusionok="f" strokeok="f" fillok="f" o:connecttype="rect"/><o:lock v:ext="edit" shapetype="t"/></v:shapetype>',
};

/** Puts controls in front of all others, as one step of that name; gives their numbers. */
export function insertControls(
  editor: WorkbookEditor,
  ref: SheetRef,
  name: string,
  controls: readonly NewControl[],
): readonly string[] {
  // Returns before the protection check and before a step is begun, so inserting nothing leaves no
  // step behind.
  if (controls.length === 0) return [];
  assertAllowed(editor.sheet(ref), 'objects');
  return editor.transact(name, () => {
    const drawing = ensureDrawing(editor, ref);
    // One set serves the whole batch. insertOne adds each name it gives, so two new controls can't
    // get the same name, nor that of a control already on the sheet.
    const taken = new Set(controlsOf(editor, ref).map(each => each.name));
    return controls.map(control => insertOne(editor, ref, drawing, control, taken));
  });
}

/** A control that is about to be written. */
interface Written extends Required<NewControl> {
  /**
   * The control's number as decimal text. It appears as "_x0000_s" plus id in the older shape and
   * in the twin's spid, and plain in the twin's cNvPr and in the sheet's shapeId. All of these
   * have to agree.
   */
  readonly id: string;
  readonly name: string;
  readonly anchor: ShapeAnchor;
}

/**
 * The order of the steps matters. The older drawing comes first because the number is taken there,
 * then the control's part because its relationship id is needed, and last the sheet's entry, which
 * holds both. Each new piece is put after those already there, which places the control in front.
 */
function insertOne(
  editor: WorkbookEditor,
  ref: SheetRef,
  drawing: string,
  control: NewControl,
  taken: Set<string>,
): string {
  const { part } = editor.sheet(ref);
  // Set inside the callback and read after it, so editOlderDrawing has to run the callback before
  // it returns.
  let written: Written | undefined;
  editOlderDrawing(editor, ref, (older, parts) => {
    // The number will also be the id of a cNvPr in the newer drawing. The ids in use there are
    // passed to the numbering first, so that next takes them into account and not just the older
    // shapes.
    const twins = walk(parts.root(drawing), 'cNvPr');
    older.numbers.pass(twins.map(each => Number(attribute(each, 'id'))));
    const id = older.numbers.next();
    // The remainder within a block of shape numbers keeps the number in the name small, however
    // high the id is.
    const name = freeName(`${names[control.type]} ${id % shapeBlockSize}`, taken);
    written = {
      ...filledIn(control, name),
      id: String(id),
      name,
      anchor: anchorOfBox(editor, editor.sheet(ref), control.box),
    };
    // The shape points to this type by its id, so the type has to be in the drawing as well.
    older.ensureShapeType(shapeType.id, shapeType.markup);
    // The count of children before the push becomes the z-index. With 5 children there, the new
    // shape gets z-index 5, and the next one in the batch gets 6.
    older.root.children.push(olderShape(written, older.root.children.length));
    parts.root(drawing).children.push(twinOf(written));
  });
  const made = written!;
  // Writes the properties as a part of their own and ties it to the sheet's part. The relationship
  // id that comes back is what the sheet's entry refers to.
  const link = changeParts(editor, parts => {
    const root = create('formControlPr', { xmlns: newer });
    setAttributes(root, made.type, made.properties);
    return parts.relate(part, 'ctrlProp', parts.add('xl/ctrlProps/ctrlProp1.xml', serialize(root), partType));
  });
  editSheetMarkup(editor, ref, root => {
    // The prefix for relationship ids is asked of the sheet's root, since the entry's id attribute
    // has to use the one that holds there.
    const entry = entryOf(made, link, relationshipsPrefix(root));
    controlsContainer(root).children.push(inNamespaceOf(root, entry));
    return true;
  });
  return made.id;
}

/**
 * The control is spread last, so whatever the caller gave wins over the defaults. A key that is
 * present but undefined would win as well, so leave out what isn't meant.
 */
function filledIn(control: NewControl, name: string): Required<NewControl> {
  const { type } = control;
  const isTop = type === 'GBox' || type === 'Label';
  return {
    properties: usualProperties(type),
    label: labelled.has(type) ? [{ ...usualFont, text: name }] : [],
    macro: '',
    align: { horizontal: type === 'Button' ? 'center' : 'left', vertical: isTop ? 'top' : 'center' },
    ...control,
  };
}

/**
 * Counts from 2 until the name is free: if "Button 3" is taken, it gives "Button 3 (2)", then
 * "Button 3 (3)". The name is added to the set before it is returned, which the next control of
 * the batch relies on.
 */
function freeName(wanted: string, taken: Set<string>): string {
  let name = wanted;
  for (let number = 2; taken.has(name); number++) name = `${wanted} (${number})`;
  taken.add(name);
  return name;
}

/** The markup of a shape, whose prefixes its drawing declares. */
function fragment(markup: string): LosslessNode {
  // The markup declares its prefixes so that it can be parsed by itself. The declarations have
  // short made-up values and are removed from the outermost element again, so the prefixes then
  // mean what the drawing says they mean.
  const element = parseElement(markup);
  for (const [name] of attributeEntries(element))
    if (name.startsWith('xmlns:')) removeAttribute(element, name);
  return element;
}

/**
 * Builds the shape from text and then completes it: placeStyle gets the box in pixels, and
 * setClientData adds what depends on the type and its properties.
 */
function olderShape(
  { id, type, box, anchor, label, align, macro, properties }: Written,
  order: number,
): LosslessNode {
  const look =
    type === 'Button'
      ? 'fillcolor="buttonFace [67]" strokecolor="windowText [64]"'
      : 'filled="f" fillcolor="window [65]" stroked="f" strokecolor="windowText [64]"';
  // Family and text are escaped, as they may hold characters that markup reserves. The colour goes
  // in as it is, so it has to be a plain value such as #000000.
  const runs = label.map(
    ({ family, size, color, text }) =>
      `<font face="${escapeXml(family)}" size="${Math.round(size * 20)}" color="${color}">${escapeXml(text)}</font>`,
  );
  const text = `<v:textbox style="mso-direction-alt:auto" o:singleclick="f"><div style="text-align:${align.horizontal}">${runs.join('')}</div></v:textbox>`;
  const called = macro ? `<x:FmlaMacro>${escapeXml(macro)}</x:FmlaMacro>` : '';
  // The text box is left out when there are no runs. ClientData has to be part of this text,
  // because setClientData is given the element found in it.
  const shape = fragment(
    `<v:shape xmlns:v="v" xmlns:o="o" xmlns:x="x" id="_x0000_s${id}" type="#_x0000_t201" style="position:absolute;z-index:${order}" ${look} o:insetmode="auto">${runs.length > 0 ? text : ''}<x:ClientData ObjectType="${olderType(type)}"><x:SizeWithCells/><x:Anchor>${anchorText(anchor)}</x:Anchor><x:AutoFill>False</x:AutoFill>${called}<x:TextHAlign>${capital(align.horizontal)}</x:TextHAlign><x:TextVAlign>${capital(align.vertical)}</x:TextVAlign></x:ClientData></v:shape>`,
  );
  placeStyle(shape, inPixels(box));
  setClientData(first(shape, 'ClientData')!, type, properties);
  return shape;
}

/**
 * Turns "center" into "Center", the form in which the older drawing states alignment. The word
 * must not be empty.
 */
const capital = (word: string) => word[0]!.toUpperCase() + word.slice(1);

/**
 * The elements come in the order of the marker's keys, so the order in markersOf is the order in
 * the file. Whoever embeds the text has to declare the xdr prefix.
 */
const markersText = (anchor: ShapeAnchor, end: 'from' | 'to'): string =>
  Object.entries(markersOf(anchor)[end])
    .map(([name, value]) => `<xdr:${name}>${value}</xdr:${name}>`)
    .join('');

/** Programs that draw newer shapes alone know by it that there is something. */
const twinOf = ({ id, name, anchor }: Written): LosslessNode =>
  parseElement(
    `<mc:AlternateContent xmlns:mc="${compatibility}" xmlns:xdr="${drawings}" xmlns:a="${main}"><mc:Choice xmlns:a14="http://schemas.microsoft.com/office/drawing/2010/main" Requires="a14"><xdr:twoCellAnchor editAs="oneCell"><xdr:from>${markersText(anchor, 'from')}</xdr:from><xdr:to>${markersText(anchor, 'to')}</xdr:to><xdr:sp macro="" textlink=""><xdr:nvSpPr><xdr:cNvPr id="${id}" name="${escapeXml(name)}" hidden="1"><a:extLst><a:ext uri="{63B3BB69-23CF-44E3-9099-C40C66FF867C}"><a14:compatExt spid="_x0000_s${id}"/></a:ext></a:extLst></xdr:cNvPr><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></xdr:spPr></xdr:sp><xdr:clientData/></xdr:twoCellAnchor></mc:Choice><mc:Fallback/></mc:AlternateContent>`,
  );

/** How the sheet names the control: in its own namespace, which may have a prefix. */
function entryOf({ id, name, anchor, macro }: Written, link: string, links: string): LosslessNode {
  const called = macro ? ` macro="${escapeXml(macro)}"` : '';
  // The names without a prefix are meant for the sheet's own namespace, and inNamespaceOf renames
  // them to fit the root. The markers within from and to keep their xdr prefix, which the anchor
  // declares.
  return parseElement(
    `<mc:AlternateContent xmlns:mc="${compatibility}" xmlns:x14="${newer}"><mc:Choice Requires="x14"><control shapeId="${id}" ${links}:id="${link}" name="${escapeXml(name)}"><controlPr defaultSize="0" autoFill="0" autoLine="0" autoPict="0"${called}><anchor moveWithCells="1" xmlns:xdr="${drawings}"><from>${markersText(anchor, 'from')}</from><to>${markersText(anchor, 'to')}</to></anchor></controlPr></control></mc:Choice></mc:AlternateContent>`,
  );
}

/** Elements without a prefix get that of the sheet's own. */
const inNamespaceOf = (root: LosslessNode, element: LosslessNode): LosslessNode => ({
  ...(element.name.includes(':') ? element : renamed(element, sameNamespace(root, element.name))),
  children: element.children.map(node => (typeof node !== 'string' ? inNamespaceOf(root, node) : node)),
});

/** The sheet's list of controls, which older programs pass over; it is made where the sheet has none. */
function controlsContainer(root: LosslessNode): LosslessNode {
  // A list that is there is reused even if it lies inside a compatibility wrapper, so a second
  // control joins the first one's list.
  const known = walk(root, 'controls')[0];
  if (known) return known;
  // Built from the inside out. The wrapper goes where a controls element belongs among the root's
  // children, while the inner list is returned. The caller pushes into that list, so it has to be
  // the very node that the wrapper holds.
  const list = create(sameNamespace(root, 'controls'));
  const choice = create('mc:Choice', { Requires: 'x14' }, [list]);
  const holder = create('mc:AlternateContent', { 'xmlns:mc': compatibility, 'xmlns:x14': newer }, [choice]);
  root.children.splice(indexInOrder(root, 'controls'), 0, holder);
  return list;
}
