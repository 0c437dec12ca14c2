// What people do with the diagrams of a sheet, as the worker carries it out.

import type { ShownItem } from '#objects/diagrams/shown-items.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { DiagramFacts } from '#smartart/model/diagram-facts.ts';
import { tr } from '#types/tr.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import {
  editDiagram as editInSheet,
  factsOfDiagram,
  itemsOfDiagram,
} from '#xlsx/edit/objects/diagrams/edit-diagram.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { insertNew, selectedObjects } from './object-actions.ts';

/** As large as most diagrams are, in points. */
const usualSize = { width: 360, height: 216 };

function insertDiagram(session: SheetSession, layoutId: string): void {
  const diagram = { kind: 'diagram', label: tr('Diagram'), diagram: { layoutId } } as const;
  insertNew(session, tr('Insert SmartArt'), diagram, usualSize);
}

interface Typed {
  readonly joins: string;
  readonly takeBack: () => void;
}

const typed = new WeakMap<SheetSession, Typed>();

/**
 * Edits a diagram by its sheet and id, as `selectedDiagram` names it, and answers what is known of it then. Of texts with the
 * same `joins`, typed letter by letter, only the last stays as a step.
 */
function editDiagram(
  session: SheetSession,
  diagram: string,
  name: string,
  edit: DiagramEdit,
  joins?: string,
): DiagramFacts | undefined {
  const { editor } = session;
  const [home, id] = diagram.split(' ');
  const sheet = editor.book.sheets.find(each => each.id === Number(home));
  const geometry = sheet && printedGeometry(session.geometry(sheet));
  const objects = sheet ? objectList(editor.book, sheet, { geometry: geometry!, pointsPerUnit: 1 }) : [];
  const object = objects.find(each => each.id === id);
  if (!sheet || !object) return undefined;
  const before = typed.get(session);
  if (joins !== undefined && before?.joins === joins) before.takeBack();
  const takeBack = editor.preview(name, () => editInSheet(editor, sheet, object, edit, name));
  if (joins !== undefined && takeBack) typed.set(session, { joins, takeBack });
  else typed.delete(session);
  return factsOfDiagram(editor.book, editor.sheet(sheet), object.id);
}

export const diagramActions = { insertDiagram, editDiagram };

export interface SelectedDiagram {
  readonly id: string;
  readonly facts: DiagramFacts;
  readonly shown: readonly ShownItem[];
}

/** The only selected object, where that is a diagram. */
export function selectedDiagram(session: SheetSession): SelectedDiagram | undefined {
  const { book, chart, sheet } = session;
  const [object, ...others] = chart ? [] : selectedObjects(session);
  if (object?.kind !== 'frame' || others.length > 0) return undefined;
  const facts = factsOfDiagram(book, sheet, object.id);
  return facts && { id: `${sheet.id} ${object.id}`, facts, shown: itemsOfDiagram(book, sheet, object) };
}
