// Below the document: what its editor tells of it, and the zoom.
import type { Command } from '#pages/shared/commands/command.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { frontTab } from '#pages/workbench/state/tabs.ts';
import { zoomSteps } from '#pages/workbench/state/window-commands.ts';
import { tr } from '#types/tr.ts';
import { useFrontView, useWorkbench } from './use-workbench.ts';

/**
 * Lists the status entries of the front view, as buttons where they have a command, and adds the
 * zoom controls if the view has a zoom. Zoom turns the zoom factor into a place on a slider from 0
 * to 100 and back, while its buttons run the window's commands. Without a front view, only the
 * empty bar stays.
 */
export function StatusBar() {
  const view = useFrontView();
  const workbench = useWorkbench();
  return (
    <section className="status-bar" data-region aria-label={tr('Status bar')}>
      {view?.status.map(({ id, text, command }) =>
        command ? (
          <button
            key={id}
            type="button"
            className="status-item"
            onClick={() => workbench.runCommand(command)}
          >
            {text}
          </button>
        ) : (
          <span key={id} className="status-item">
            {text}
          </span>
        ),
      )}
      <span className="space" />
      {view?.zoom !== undefined && <Zoom zoom={view.zoom} fit={view.commands.get('view.fit')} />}
    </section>
  );
}

/** The slider's middle is 100 %, with the steps to either side at equal distances. */
const middle = 50;
/**
 * The steps must ascend, with the first below 1 and the last above it; a bound of exactly 1 would
 * make the slider divide by zero.
 */
const least = zoomSteps[0];
const most = zoomSteps.at(-1)!;

interface ZoomProps {
  readonly zoom: number;
  /** What follows the size of the window, where a document can do so. */
  readonly fit: Command | undefined;
}

function Zoom({ zoom, fit }: ZoomProps) {
  const workbench = useWorkbench();
  const tab = frontTab(useStore(workbench.tabs));
  // Two straight scales that meet at 100 %. With bounds of 0.5 and 3, say, a zoom of 0.75 lies at
  // 25 and a zoom of 2 at 75.
  const place =
    zoom <= 1 ? ((zoom - least) / (1 - least)) * middle : middle + ((zoom - 1) / (most - 1)) * middle;
  const setPlace = (to: number) => {
    // Places less than 3 from the middle snap to it, so 48 gives exactly 100 % while 47 stays as
    // it is.
    const near = Math.abs(to - middle) < 3 ? middle : to;
    // The reverse of `place`, half by half; a change to one formula needs the same change in the
    // other, or the slider would jump under the pointer.
    const next =
      near <= middle ? least + (near / middle) * (1 - least) : 1 + ((near - middle) / middle) * (most - 1);
    // Rounded to whole percents: 1.2345 becomes 1.23. The slider moves once the view reports its
    // new zoom, as it holds no value of its own.
    if (tab?.phase === 'ready') tab.view.setZoom(Math.round(next * 100) / 100);
  };
  const percent = `${Math.round(zoom * 100)} %`;
  return (
    <div className="zoom">
      <button type="button" aria-label={tr('Zoom Out')} onClick={() => workbench.runCommand('view.zoomOut')}>
        <Icon name="Subtract" />
      </button>
      <input
        type="range"
        min={0}
        max={100}
        value={place}
        aria-label={tr('Zoom')}
        aria-valuetext={percent}
        onChange={event => setPlace(event.target.valueAsNumber)}
      />
      <button type="button" aria-label={tr('Zoom In')} onClick={() => workbench.runCommand('view.zoomIn')}>
        <Icon name="Add" />
      </button>
      <button
        type="button"
        className="zoom-percent"
        title={tr('Actual Size')}
        onClick={() => workbench.runCommand('view.zoomActual')}
      >
        {percent}
      </button>
      {fit?.icon && (
        <button
          type="button"
          title={fit.label}
          aria-pressed={fit.checked ?? false}
          disabled={!fit.enabled}
          onClick={() => workbench.runCommand(fit.id)}
        >
          <Icon name={fit.icon} />
        </button>
      )}
    </div>
  );
}
