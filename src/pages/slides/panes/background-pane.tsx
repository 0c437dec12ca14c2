// The pane for what lies behind the slides.
import { Button } from '@fluentui/react-components';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { SectionsPane } from '#pages/shared/objects/panes/format-pane.tsx';
import { useStore } from '#pages/shared/store.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { tr } from '#types/tr.ts';
import { backgroundSections, ownBackground, setBackground } from './slide-background.ts';

export const backgroundPane = (view: SlideTools): SidePane => ({
  id: 'background',
  title: tr('Format Background'),
  icon: 'ColorBackground',
  side: 'right',
  body: () => <BackgroundPane view={view} />,
});

/**
 * Shows the background sections for the slide in front, keyed by its index so that the fields
 * start afresh with another slide. The button hands what `ownBackground` gives, or null if that is
 * nothing, to `setBackground` for the whole deck; it is left out while masters are shown.
 */
function BackgroundPane({ view }: { readonly view: SlideTools }) {
  useStore(view);
  const { slide, deck, readOnly, showsMasters } = view;
  if (!slide) return null;
  // Indexes from the whole deck, so the button reaches beyond the slide in front.
  const all = deck.slides.map(({ index }) => index);
  return (
    <>
      <SectionsPane key={slide.index} sections={backgroundSections(view)} disabled={readOnly} />
      {!showsMasters && (
        <div className="object-pane">
          <Button
            disabled={readOnly}
            onClick={() => void setBackground(view, ownBackground(view) ?? null, all)}
          >
            {tr('Apply to All Slides')}
          </Button>
        </div>
      )}
    </>
  );
}
