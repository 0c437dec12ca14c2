// Shows how a formula comes to its result, one part after the other.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { DialogFrame } from '#pages/shared/dialogs/dialog-frame.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { EvaluationStep, EvaluationView } from './formula-evaluation.ts';

/**
 * The first step runs before the dialog opens, so a cell without a formula ends in an error and no
 * dialog appears. The steps themselves are kept with the session in the worker; the dialog holds
 * only the latest view of them.
 */
export async function openEvaluation(view: SheetEditor): Promise<void> {
  const start = await view.client.run('stepThroughFormula', 'begin');
  view.openDialog(() => <EvaluationDialog view={view} start={start} />);
}

function EvaluationDialog({ view, start }: { readonly view: SheetEditor; readonly start: EvaluationView }) {
  const [shown, show] = useState(start);
  const close = () => view.openDialog(undefined);
  // The view is replaced only after the worker has answered. When a step fails, the last good one
  // stays on screen.
  const go = async (step: EvaluationStep) => show(await view.client.run('stepThroughFormula', step));
  // Finished means finished with the formula now shown. After stepping into another cell, its end
  // leaves Evaluate disabled and Step Out as the way on. Restart takes the place of Evaluate only
  // at the outermost formula, and begins anew with the cell that is active then.
  const isFinished = shown.next === '';
  return (
    <DialogFrame
      title={tr('Evaluate Formula')}
      width={620}
      look="asked-fields"
      close={close}
      actions={
        <>
          <Button disabled={!shown.canStepIn} onClick={() => view.do(go('stepIn'))}>
            {tr('Step In')}
          </Button>
          <Button disabled={!shown.canStepOut} onClick={() => view.do(go('stepOut'))}>
            {tr('Step Out')}
          </Button>
          {isFinished && !shown.canStepOut ? (
            <Button appearance="primary" onClick={() => view.do(go('begin'))}>
              {tr('Restart')}
            </Button>
          ) : (
            <Button appearance="primary" disabled={isFinished} onClick={() => view.do(go('evaluate'))}>
              {tr('Evaluate')}
            </Button>
          )}
          <Button onClick={close}>{tr('Close')}</Button>
        </>
      }
    >
      <span>{shown.place}</span>
      <output className="evaluated-formula">
        {shown.before}
        <u>{shown.next}</u>
        {shown.after}
      </output>
      <span>
        {isFinished
          ? tr('This is the result.')
          : tr('The underlined part is calculated next. A cell with a formula can be looked into.')}
      </span>
    </DialogFrame>
  );
}
