// The operations on single shapes.

import { checkFields, listOf, refuseOthers } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  nullOr,
  oneOf,
  optional,
  requireBoolean,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { first } from '#core/lossless/find.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import { type BlackWhiteMode, blackWhiteModes } from '#pptx/deck-model/black-white.ts';
import { kind, onShapes } from '#pptx/edit/batch/operation-kind.ts';
import { validateConnectorConnection } from '#pptx/edit/checks/shapes/connector-end.ts';
import { geometryFields, validateInheritPlaceholderGeometry } from '#pptx/edit/checks/shapes/geometry.ts';
import { shapeInsert } from '#pptx/edit/checks/shapes/shape-insert.ts';
import { slideLink } from '#pptx/edit/checks/text/text-lines.ts';
import { diagramMember, updateMember } from '#pptx/edit/diagrams/diagram-member.ts';
import { textPartOf } from '#pptx/edit/text/text-part.ts';
import { tr } from '#types/tr.ts';
import { clearDirectFormatting, type FormattingKind } from './clear-formatting.ts';
import { deleteShape } from './delete-shapes.ts';
import { editShape, identityOf } from './edit-shape.ts';
import { setObjectDefault } from './insert/set-default.ts';
import { type GroupChildInsert, insertShape, type ShapeInsert } from './insert/shape-insert.ts';
import { formatChecks } from './update/shape-update.ts';
import { type ShapeUpdate, updateShape } from './update-shape.ts';

/** The record of a shape's new place and look. */
export const shapeUpdate: Check = (errors, value, path) => {
  // Anything but an object gets this one error and no more, since the checks below look into its
  // fields.
  if (!isRecord(value)) {
    errors.push(`${path} must be an object`);
    return;
  }
  // One table serves twice, to check the fields and to say which names are known. Where both
  // records have the same name, the check from formatChecks wins, as it is spread last.
  const fields = { ...geometryFields, ...formatChecks };
  checkFields(errors, value, path, fields);
  // inheritPlaceholderGeometry has a check of its own on the next line, so it isn't in the table;
  // it has to be named here or it would be refused as an unknown field.
  refuseOthers(errors, value, path, { ...fields, inheritPlaceholderGeometry: true });
  validateInheritPlaceholderGeometry(errors, value, path);
};

/** The ids of a new shape and of everything in it. */
function insertedIds(id: string | null | undefined, shape: ShapeInsert): (string | null | undefined)[] {
  // A child without a shape counts as an empty one, so it still gives its own id and the descent
  // ends there.
  const childIds = (child: GroupChildInsert) => insertedIds(child.id, child.shape ?? {});
  // A shape comes before what it holds, depth first: a group g with the children a and b gives g,
  // a, b. Ids that weren't chosen stay in the list as null or undefined.
  return [id, ...(shape.children ?? []).flatMap(childIds)];
}

/**
 * Functions instead of texts, so that tr runs when a step is named and not once when the module
 * loads. The keys have to match the kinds that shape.setDefault lets through, because its step
 * looks them up without a fallback.
 */
const defaultSteps = {
  shape: () => tr('Set as Default Shape'),
  line: () => tr('Set as Default Line'),
  textBox: () => tr('Set as Default Text Box'),
};

/**
 * Width, height and turn are not among these, so an update with those alone may still be repeated
 * on other shapes.
 */
const placeFields = ['left', 'top', 'connectorStart', 'connectorEnd'];

/**
 * The key is the type by which a batch calls for the operation, as in type: 'shape.update'. The
 * fields check input that isn't typed yet, while run gets the operation in the shape that the type
 * argument states.
 */
export const shapeKinds = {
  'shape.insert': kind<{ readonly shapeId?: string | null; readonly shape: ShapeInsert }>({
    fields: { shapeId: stringOrNull, shape: shapeInsert },
    // Names the ids at every depth, so those of a group's members are reported along with the
    // group's own.
    creates: ({ shapeId, shape }) => insertedIds(shapeId, shape),
    step: () => tr('Insert Shape'),
    run(scope, operation) {
      // The lengths within the shape are counted in the operation's unit, so the unit has to go
      // along.
      insertShape(scope, scope.partOf(operation), operation.shapeId, operation.shape, operation.unit);
    },
    help: 'Adds a text box, or with autoShapeType a shape; a shapeId that you choose names it in later operations.',
    example: {
      shapeId: 'note',
      shape: {
        left: 60,
        top: 400,
        width: 300,
        height: 40,
        shapeType: 'TEXT_BOX',
        textContent: 'Source: survey',
        fontSizePt: 14,
      },
    },
  }),
  'shape.update': kind<{ readonly shapeId: string; readonly updates: ShapeUpdate }>({
    fields: { shapeId: requireString, updates: shapeUpdate },
    // This sees updates whatever the field checks made of them. When they are no object,
    // shapeUpdate has its error for that, and this returns without a second one.
    checkConnections(errors, { updates }, path, created) {
      if (!isRecord(updates)) return;
      // The path names the end that is wrong: under operations[0] it reads
      // operations[0].updates.connectorStart.
      for (const end of ['connectorStart', 'connectorEnd'] as const)
        validateConnectorConnection(errors, updates[end], `${path}.updates.${end}`, created);
    },
    // A place is meant for one shape: another one would come to lie upon it.
    repeats: ({ updates }) => (placeFields.some(name => name in updates) ? undefined : 'shapes'),
    step: () => tr('Format'),
    run(scope, operation) {
      const { shapeId, updates, unit } = operation;
      const part = scope.partOf(operation);
      // The id may belong to a shape inside a diagram. That has to be asked first, because such a
      // member is changed by way of its diagram and not as a shape of the part.
      const member = diagramMember(scope, part, shapeId);
      if (member) updateMember(scope, part, member, updates, unit);
      else updateShape(scope, part, shapeId, updates, unit);
    },
    help: 'Moves, sizes or formats a shape.',
    example: {
      shapeId: '2',
      updates: { left: 60, top: 40, width: 600, height: 80, fill: { type: 'solid', color: '#DDEBF7' } },
    },
  }),
  'shape.delete': kind<{ readonly shapeId: string; readonly keepsPlaceholder?: boolean }>({
    fields: { shapeId: requireString, keepsPlaceholder: optional(requireBoolean) },
    repeats: onShapes,
    step: () => tr('Delete'),
    // Without keepsPlaceholder, undefined is handed on, and deleteShape decides what that means.
    run: (scope, operation) =>
      deleteShape(scope, scope.partOf(operation), operation.shapeId, operation.keepsPlaceholder),
    help: 'Deletes a shape. keepsPlaceholder leaves the placeholder that a chart, table or picture filled, empty.',
  }),
  /** Where a click on the shape leads, or the pointer when it rests there; null takes the link away. */
  'shape.hyperlink': kind<{
    readonly shapeId: string;
    /**
     * This is the event that the link answers to, not the edit scope that run gets as its first
     * argument.
     */
    readonly scope: 'click' | 'hover';
    readonly link: SlideLink | null;
  }>({
    fields: { shapeId: requireString, scope: oneOf('click', 'hover'), link: nullOr(slideLink) },
    repeats: onShapes,
    step: () => tr('Link'),
    run(scope, operation) {
      const part = scope.partOf(operation);
      const surroundings = textPartOf(scope, part);
      // The bare name finds the element to remove, and the same name with the prefix a: creates
      // it, as hlinkHover and a:hlinkHover.
      const name = operation.scope === 'click' ? 'hlinkClick' : 'hlinkHover';
      editShape(scope, part, operation.shapeId, shape => {
        // The link hangs on the element that also holds the shape's name, so it belongs to the
        // shape as a whole and not to a run of its text.
        const identity = identityOf(shape);
        // Just the link of the event in question goes; a hover link outlives the removal of the
        // click link.
        if (operation.link === null) removeChildren(identity, name);
        else setChild(identity, surroundings.link(`a:${name}`, operation.link));
      });
    },
    help: 'Has a click on the shape lead somewhere, or the pointer when it rests there; null takes the link away.',
    example: { shapeId: '2', scope: 'click', link: { kind: 'url', url: 'https://example.com' } },
  }),
  /** New shapes, lines or text boxes under the same theme look like this one from now on. */
  'shape.setDefault': kind<{ readonly shapeId: string; readonly kind: 'shape' | 'line' | 'textBox' }>({
    fields: { shapeId: requireString, kind: oneOf('shape', 'line', 'textBox') },
    // The field is renamed here because kind is already the function that builds these entries.
    step: ({ kind: of }) => defaultSteps[of](),
    run(scope, operation) {
      // These are the names under which a theme keeps its object defaults. A kind added to the
      // operation needs an entry here and in defaultSteps.
      const definition = { shape: 'spDef', line: 'lnDef', textBox: 'txDef' } as const;
      setObjectDefault(scope, scope.partOf(operation), operation.shapeId, definition[operation.kind]);
    },
    help: 'Has new shapes, lines or text boxes look like this one from now on.',
  }),
  /** How the shape looks where a presentation is shown or printed in gray, or in black and white. */
  'shape.bwMode': kind<{ readonly shapeId: string; readonly mode: BlackWhiteMode }>({
    fields: { shapeId: requireString, mode: oneOf(...blackWhiteModes) },
    repeats: onShapes,
    step: () => tr('Black and White Setting'),
    run(scope, operation) {
      editShape(scope, scope.partOf(operation), operation.shapeId, shape => {
        // Shapes, pictures and connectors have spPr, groups have grpSpPr. A graphic frame, which
        // holds a table or a chart, has neither and ends in the error below.
        const properties = first(shape, 'spPr') ?? first(shape, 'grpSpPr');
        if (!properties) throw new Error('Black and White setting is not supported on this shape');
        // The mode is written as it came, so the values in blackWhiteModes have to be those of the
        // file format.
        setAttribute(properties, 'bwMode', operation.mode);
      });
    },
    help: 'How the shape looks where slides are printed in gray, or in black and white.',
  }),
  'shape.clearFormatting': kind<{
    readonly shapeId: string;
    /**
     * The names let through are spelled out once more under fields, so a new FormattingKind is
     * refused until it is listed there too.
     */
    readonly kinds: readonly FormattingKind[];
  }>({
    fields: {
      shapeId: requireString,
      kinds: listOf(oneOf('fill', 'line', 'effects', '3d', 'text')),
    },
    repeats: onShapes,
    step: () => tr('Clear Formatting'),
    run: (scope, operation) =>
      editShape(scope, scope.partOf(operation), operation.shapeId, shape =>
        clearDirectFormatting(shape, operation.kinds),
      ),
    help: 'Leaves a shape as its style and its layout have it.',
    example: { shapeId: '2', kinds: ['fill', 'line'] },
  }),
};
