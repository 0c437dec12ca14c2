// Short messages that go by themselves.
import { useStore } from '#pages/shared/store.ts';
import { useWorkbench } from './use-workbench.ts';

export function Notices() {
  const { notices } = useStore(useWorkbench().questions.shown);
  return (
    <div className="notices" role="status">
      {notices.map(({ id, text }) => (
        <div key={id} className="notice">
          {text}
        </div>
      ))}
    </div>
  );
}
