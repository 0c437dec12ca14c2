// Every kind of operation on a presentation. A kind that isn't here doesn't run.
import { describedKinds } from '#core/checks/edit-record.ts';
import { animationKinds } from '#pptx/edit/animations/animation-kinds.ts';
import { chartKinds } from '#pptx/edit/charts/chart-kinds.ts';
import { clipKinds } from '#pptx/edit/clips/clip-kinds.ts';
import { commentKinds } from '#pptx/edit/comments/comment-kinds.ts';
import { diagramKinds } from '#pptx/edit/diagrams/diagram-kinds.ts';
import { inkKinds } from '#pptx/edit/ink/ink-kinds.ts';
import { masterKinds } from '#pptx/edit/masters/master-kinds.ts';
import { pictureKinds } from '#pptx/edit/pictures/replace-picture.ts';
import { presentationKinds } from '#pptx/edit/presentation/presentation-kinds.ts';
import { tagKinds } from '#pptx/edit/presentation/tag-kinds.ts';
import { reviewKinds } from '#pptx/edit/review/review-kinds.ts';
import { arrangeKinds } from '#pptx/edit/shapes/arrange/arrange-kinds.ts';
import { connectorKinds } from '#pptx/edit/shapes/connectors/connector-kinds.ts';
import { copyKinds } from '#pptx/edit/shapes/copy/copy-kinds.ts';
import { outlineKinds } from '#pptx/edit/shapes/outlines/outline-kinds.ts';
import { shapeKinds } from '#pptx/edit/shapes/shape-kinds.ts';
import { footerKinds } from '#pptx/edit/slides/footer-kinds.ts';
import { slideKinds } from '#pptx/edit/slides/slide-kinds.ts';
import { tableKinds } from '#pptx/edit/tables/table-kinds.ts';
import { equationKinds } from '#pptx/edit/text/equations/equation-kinds.ts';
import { lookKinds } from '#pptx/edit/text/look-kinds.ts';
import { textKinds } from '#pptx/edit/text/text-kinds.ts';
import { transitionKinds } from '#pptx/edit/transitions/transition-kinds.ts';
import { worksheetKinds } from '#pptx/edit/worksheets/worksheet-kinds.ts';
import type { OperationHead, PptxEditOperation } from './operation.ts';
import type { FieldsOf, OperationKind } from './operation-kind.ts';

export const operationKinds = {
  ...presentationKinds,
  ...tagKinds,
  ...masterKinds,
  ...slideKinds,
  ...footerKinds,
  ...transitionKinds,
  ...animationKinds,
  ...commentKinds,
  ...shapeKinds,
  ...arrangeKinds,
  ...connectorKinds,
  ...outlineKinds,
  ...inkKinds,
  ...copyKinds,
  ...reviewKinds,
  ...pictureKinds,
  ...clipKinds,
  ...textKinds,
  ...lookKinds,
  ...equationKinds,
  ...tableKinds,
  ...chartKinds,
  ...worksheetKinds,
  ...diagramKinds,
};

type Kinds = typeof operationKinds;

/** An edit of a presentation, with the fields of its kind. */
export type DeckOperation = {
  [Type in keyof Kinds]: Omit<OperationHead, 'type'> & { readonly type: Type } & FieldsOf<Kinds[Type]>;
}[keyof Kinds];

/** The record of a kind; nothing for a name that there isn't. */
export function kindOf(type: unknown): OperationKind<object> | undefined {
  if (typeof type !== 'string' || !Object.hasOwn(operationKinds, type)) return undefined;
  return operationKinds[type as keyof Kinds] as OperationKind<object>;
}

/** What an agent asks for, which may leave out the slide where none is meant. */
export const withSlideIndexes = (asked: readonly PptxEditOperation[]): readonly PptxEditOperation[] =>
  asked.map(operation =>
    operation.slideIndex === undefined && kindOf(operation.type)?.isDeckWide
      ? { ...operation, slideIndex: 0 }
      : operation,
  );

/** What the undo button calls an operation. */
export const stepName = (operation: DeckOperation): string =>
  kindOf(operation.type)!.step(operation as never);

/** The ids of shapes that an operation brings into being. */
export function createdAliases(operation: OperationHead): string[] {
  const ids = kindOf(operation.type)?.creates?.(operation as never) ?? [];
  return ids.filter((id): id is string => Boolean(id));
}

/** The edits that the agent is offered, a line for each. */
export const describedDeckEdits = (): readonly string[] => [
  'Every operation has its “type”, and the “slideIndex” of its slide, from 0 as the deck stands before it; those that mean the whole presentation need none. Shapes are named by their ids. Lengths are in points.',
  ...describedKinds(operationKinds),
];
