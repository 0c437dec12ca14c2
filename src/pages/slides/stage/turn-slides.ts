// The mouse wheel over a slide that fits into the window leads to the next one or the one before.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';

/** A turn that goes on without a rest is one notch, however finely the wheel counts. */
const restMs = 150;

export function turnSlidesByWheel(view: SlideEditor): void {
  const { element } = view.surface;
  let turned = 0;
  element.addEventListener(
    'wheel',
    ({ deltaY, timeStamp, ctrlKey, metaKey, shiftKey }) => {
      const scrolls = element.scrollHeight > element.clientHeight + 1;
      if (ctrlKey || metaKey || shiftKey || scrolls || Math.abs(deltaY) < 4) return;
      const isNext = timeStamp - turned > restMs;
      turned = timeStamp;
      const next = view.current + Math.sign(deltaY);
      if (isNext && next >= 0 && next < view.count) view.showSlide(next);
    },
    { passive: true },
  );
}
