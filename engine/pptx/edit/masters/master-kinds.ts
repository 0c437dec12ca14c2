// The operations on masters, layouts and themes.
import { listOf } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  must,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireNonNegativeInteger,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { themeLookFields } from '#drawing/theme/theme-fields.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import type { OperationHead } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { openNativeSourcePackage, sourcePackage } from '#pptx/edit/batch/source-package.ts';
import { partPath } from '#pptx/edit/checks/part-path.ts';
import { geometryFields } from '#pptx/edit/checks/shapes/geometry.ts';
import type { GeometryChange } from '#pptx/edit/shapes/transform.ts';
import { decodeImageBase64 } from '#shapes/pictures/picture-data.ts';
import { tr } from '#types/tr.ts';
import { applyTheme, type ThemeEdit } from './apply-theme.ts';
import { insertPlaceholder, type LayoutPlaceholder, layoutPlaceholders } from './layout-placeholder.ts';
import {
  addMasterCopy,
  type CopiedMaster,
  deleteLayout,
  deleteMaster,
  masterOfSlide,
  renameLayout,
  renameMaster,
  renumberMaster,
  reorderRegistered,
} from './master-list.ts';
import { addLayout } from './new-layout.ts';

const paths = listOf(partPath);

/** An operation on the masters needs to say which one. */
const hasTarget =
  (...kinds: readonly string[]): Check =>
  (errors, operation, path) => {
    const target = isRecord(operation) ? operation.target : undefined;
    if (!isRecord(target) || !kinds.includes(String(target.kind)))
      errors.push(`${path}.target must name a ${kinds.join(' or ')}`);
  };

interface PlannedCopy {
  /** The names by which later operations find the copy and its layouts. */
  readonly copyPartPath?: string;
  readonly copyLayoutPartPaths?: readonly string[];
}

const plannedCopy = { copyPartPath: optional(partPath), copyLayoutPartPaths: optional(paths) };

function nameCopy(scope: EditScope, { master }: CopiedMaster, planned: PlannedCopy): void {
  if (planned.copyPartPath) scope.namePart(planned.copyPartPath, master.partPath);
  nameLayouts(scope, master.partPath, planned.copyLayoutPartPaths);
}

function nameLayouts(scope: EditScope, master: string, planned: readonly string[] = []): void {
  const found = scope.builder.getSlideMasterCatalog().find(({ partPath }) => partPath === master);
  planned.forEach((path, index) => {
    const layout = found?.layouts[index];
    if (layout) scope.namePart(path, layout.partPath);
  });
}

/** The master that an operation means: its target, else that of its slide. */
const masterOf = (scope: EditScope, operation: OperationHead): string =>
  operation.target
    ? scope.partOf(operation)
    : masterOfSlide(scope.builder, scope.slide(operation.slideIndex));

type Theme = Omit<ThemeEdit, 'themeArchive'> & {
  /** A theme file or presentation, base64. */
  readonly themeArchive?: string;
  readonly plannedLayoutPaths?: readonly string[];
};

interface CreateMaster extends Pick<PlannedCopy, 'copyLayoutPartPaths'> {
  /** In the presentation that the master comes from: this one, or the one that comes along. */
  readonly sourceMasterPath?: string;
  readonly name?: string;
  /** The number that the master has in the presentation's list; fails when it is taken. */
  readonly registrationId?: string;
  readonly sourcePackage?: string;
}

export const masterKinds = {
  'deck.applyTheme': kind<Theme>({
    fields: {
      themeName: optionalString,
      slideIndices: optional(listOf(requireNonNegativeInteger)),
      masterPath: optional(partPath),
      plannedLayoutPaths: optional(paths),
      ...themeLookFields,
      darkGround: optionalBoolean,
      themeArchive: optionalString,
    },
    holdsSlideNumbers: true,
    isDeckWide: true,
    step: () => tr('Theme'),
    run(scope, { themeArchive, plannedLayoutPaths, ...edit }) {
      const bytes = themeArchive === undefined ? undefined : decodeImageBase64(themeArchive)?.bytes;
      if (themeArchive !== undefined && bytes === undefined) throw new Error('The theme file is not base64');
      applyTheme(scope, { ...edit, ...(bytes && { themeArchive: bytes }) });
      if (!plannedLayoutPaths?.length) return;
      const master = edit.masterPath
        ? scope.part(edit.masterPath)
        : masterOfSlide(scope.builder, scope.slide(edit.slideIndex));
      nameLayouts(scope, master, plannedLayoutPaths);
    },
    help: 'Changes the colors and fonts of the slides in “slideIndices”: name all of them for the whole presentation.',
    example: {
      colors: { accent1: '#1F4E79' },
      fonts: { heading: 'Georgia', body: 'Calibri' },
      slideIndices: [0, 1],
    },
  }),
  /** Adds a master with its layouts and theme from another presentation, or one like a master of this one. */
  'master.create': kind<CreateMaster>({
    fields: {
      sourceMasterPath: optional(partPath),
      copyLayoutPartPaths: optional(paths),
      name: optionalString,
      registrationId: optional(must(value => /^\d{10}$/.test(String(value)), 'must be a registration id')),
      sourcePackage: optional(sourcePackage),
    },
    check: hasTarget('master'),
    takesSourcePackage: true,
    step: () => tr('Insert Slide Master'),
    run(scope, { target, sourceMasterPath, name, registrationId, copyLayoutPartPaths, sourcePackage: file }) {
      const source = file === undefined ? scope.builder : openNativeSourcePackage(file);
      const first = source.getSlideMasterCatalog()[0]?.partPath;
      const path = sourceMasterPath && (file === undefined ? scope.part(sourceMasterPath) : sourceMasterPath);
      const copy = addMasterCopy(scope, source, path ?? first ?? '', name);
      if (registrationId) renumberMaster(scope, copy.master, registrationId);
      nameCopy(scope, copy, {
        copyPartPath: target!.partPath,
        ...(copyLayoutPartPaths && { copyLayoutPartPaths }),
      });
    },
    // What an agent reads names no masters.
    help: false,
  }),
  'master.duplicate': kind<PlannedCopy & { readonly name?: string }>({
    fields: { name: optionalString, ...plannedCopy },
    step: () => tr('Duplicate Slide Master'),
    run(scope, operation) {
      const copy = addMasterCopy(scope, scope.builder, masterOf(scope, operation), operation.name);
      nameCopy(scope, copy, operation);
    },
    // What an agent reads names no masters.
    help: false,
  }),
  /** Only masters and layouts that no slide uses can go. */
  'master.delete': kind<object>({
    fields: {},
    check: hasTarget('master', 'layout'),
    step: ({ target }) => (target?.kind === 'layout' ? tr('Delete Layout') : tr('Delete Slide Master')),
    run(scope, operation) {
      const path = scope.partOf(operation);
      if (operation.target!.kind === 'master') deleteMaster(scope, path);
      else deleteLayout(scope, path);
    },
    // What an agent reads names no masters.
    help: false,
  }),
  'master.rename': kind<{ readonly name: string }>({
    fields: { name: requireString },
    check: hasTarget('master', 'layout'),
    step: () => tr('Rename'),
    run(scope, operation) {
      const rename = operation.target!.kind === 'master' ? renameMaster : renameLayout;
      rename(scope, scope.partOf(operation), operation.name);
    },
    // What an agent reads names no masters.
    help: false,
  }),
  'master.reorderLayouts': kind<{ readonly orderedPartPaths: readonly string[] }>({
    fields: { orderedPartPaths: paths },
    step: () => tr('Move'),
    run(scope, { orderedPartPaths }) {
      const master = linkedPart(scope.parts, scope.part(orderedPartPaths[0] ?? '/'), 'slideMaster');
      if (master === undefined) throw new Error('The layouts have no master');
      reorderRegistered(scope, master, 'layout', orderedPartPaths);
    },
    // What an agent reads names no masters.
    help: false,
  }),
  'presentation.reorderMasters': kind<{ readonly orderedPartPaths: readonly string[] }>({
    fields: { orderedPartPaths: paths },
    step: () => tr('Move'),
    run: (scope, { orderedPartPaths }) =>
      reorderRegistered(scope, scope.builder.presentationPartPath, 'master', orderedPartPaths),
    // What an agent reads names no masters.
    help: false,
  }),
  /** Adds a layout with a title to a master; `layoutPath` is the name by which later operations find it. */
  'master.insertLayout': kind<{ readonly name: string; readonly layoutPath?: string }>({
    fields: { name: requireString, layoutPath: optional(partPath) },
    check: hasTarget('master'),
    step: () => tr('Insert Layout'),
    run(scope, operation) {
      const path = addLayout(scope, scope.partOf(operation), operation);
      if (operation.layoutPath) scope.namePart(operation.layoutPath, path);
    },
    // What an agent reads names no masters.
    help: false,
  }),
  'layout.insertPlaceholder': kind<
    GeometryChange & { readonly shapeId?: string | null; readonly placeholder: LayoutPlaceholder }
  >({
    fields: { ...geometryFields, shapeId: stringOrNull, placeholder: oneOf(...layoutPlaceholders) },
    check: hasTarget('layout'),
    creates: ({ shapeId }) => [shapeId],
    step: () => tr('Insert Placeholder'),
    run: (scope, operation) => insertPlaceholder(scope, scope.partOf(operation), operation),
    // What an agent reads names no masters.
    help: false,
  }),
};
