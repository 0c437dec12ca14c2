// The tabs of pages, behind those of documents.
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { closePage, pageTabs } from '#pages/workbench/state/page-tabs.ts';
import { tr } from '#types/tr.ts';
import { useWorkbench } from './use-workbench.ts';

/**
 * Draws a tab for each open page, which a click shows and which a middle click, Delete or the
 * cross closes. The list comes from the pages' own store, but the front id comes from the store of
 * the document tabs, so one id marks the front tab across both kinds.
 */
export function PageTabButtons() {
  const workbench = useWorkbench();
  const { front } = useStore(workbench.tabs);
  // The hook runs once, before the map, so its call order doesn't depend on the number of pages.
  return useStore(pageTabs).map(({ id, name }) => (
    <div className="tab" key={id} data-front={id === front}>
      <button
        type="button"
        role="tab"
        aria-selected={id === front}
        tabIndex={id === front ? 0 : -1}
        title={name}
        onClick={() => workbench.show(id)}
        onAuxClick={event => event.button === 1 && closePage(workbench, id)}
        onKeyDown={event => event.key === 'Delete' && closePage(workbench, id)}
      >
        <Icon name="Globe" />
        <span className="tab-name">
          <span>{name}</span>
        </span>
      </button>
      <span className="tab-end">
        <button
          type="button"
          className="tab-close"
          tabIndex={-1}
          aria-label={tr('Close {name}', { name })}
          onClick={() => closePage(workbench, id)}
        >
          <Icon name="Dismiss" />
        </button>
      </span>
    </div>
  ));
}
