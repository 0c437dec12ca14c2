// Short messages that go by themselves.
import { useStore } from '#pages/shared/store.ts';
import { useWorkbench } from './use-workbench.ts';

/**
 * Shows the notices of the window's question store in a status region, each with a button if it
 * has an action.
 */
export function Notices() {
  const { questions } = useWorkbench();
  const { notices } = useStore(questions.shown);
  return (
    <div className="notices" role="status">
      {notices.map(notice => {
        const { id, text, action } = notice;
        const act = () => {
          // Dismissed before the action runs, so the notice is gone even if the action fails.
          questions.dismiss(notice);
          action?.run();
        };
        return (
          <div key={id} className="notice">
            {text}
            {action && (
              <button type="button" onClick={act}>
                {action.label}
              </button>
            )}
          </div>
        );
      })}
    </div>
  );
}
