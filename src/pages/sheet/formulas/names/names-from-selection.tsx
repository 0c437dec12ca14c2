// Asks where the labels of a selection stand, and names the cells beside them.
import { Checkbox } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { LabelEdge } from '#xlsx/edit/workbook/names.ts';

/**
 * The first of each pair is what the worker understands, the second is what the person reads. The
 * checkboxes appear in this order.
 */
const edges: readonly (readonly [LabelEdge, string])[] = [
  ['top', tr('Top row')],
  ['left', tr('Left column')],
  ['bottom', tr('Bottom row')],
  ['right', tr('Right column')],
];

export async function openNamesFromSelection(view: SheetEditor): Promise<void> {
  // Edges that seem to have labels start out checked; the person can correct the guess before
  // anything is named.
  const labeled = await view.client.run('labeledEdges');
  view.openDialog(() => <NamesFromSelection view={view} labeled={labeled} />);
}

interface Props {
  readonly view: SheetEditor;
  readonly labeled: readonly LabelEdge[];
}

function NamesFromSelection({ view, labeled }: Props) {
  const [chosen, choose] = useState(labeled);
  return (
    <AskedDialog
      view={view}
      title={tr('Create Names from Selection')}
      width={360}
      valid={chosen.length > 0}
      agree={() => createNames(view, chosen)}
    >
      <span>{tr('The names stand in the')}</span>
      {edges.map(([edge, label]) => (
        <Checkbox
          key={edge}
          label={label}
          checked={chosen.includes(edge)}
          onChange={(_, { checked }) =>
            choose(checked ? [...chosen, edge] : chosen.filter(each => each !== edge))
          }
        />
      ))}
    </AskedDialog>
  );
}

/** Names that the workbook has already are asked about, one after the other. */
async function createNames(view: SheetEditor, chosen: readonly LabelEdge[]): Promise<void> {
  const planned = await view.client.run('plannedNames', chosen);
  // Answers are gathered first and sent in a single request at the end, so that no name is defined
  // while questions are still open.
  const wanted = [];
  for (const each of planned) {
    // Answers are positions in `buttons`. A name that doesn't exist yet gets 0 without a question,
    // the same as Replace.
    const answer = each.existing
      ? await view.host.ask({
          message: tr('The name {name} exists already. Should it stand for {cells} from now on?', {
            name: each.name,
            cells: each.refersTo,
          }),
          buttons: [tr('Replace'), tr('Keep'), tr('Cancel')],
          isExpected: true,
        })
      : 0;
    // Cancel drops the names agreed to before it as well, since none has been sent.
    if (answer === 2) return;
    // Keep, which is 1, skips only this name and goes on to the next.
    if (answer === 0) wanted.push(each);
  }
  // `makeNames` replaces existing names without asking, so only agreed ones may reach it. If the
  // person kept them all, nothing is said; the notice is for a selection that gave no names.
  if (wanted.length > 0) await view.client.run('makeNames', wanted);
  else if (planned.length === 0) view.host.notify(tr('There are no labels in that part of the selection.'));
}
