// The pages as they will be printed, one at a time: turned over, gone to by their number, and looked at closely.
import { Button, Input } from '@fluentui/react-components';
import { useEffect, useRef, useState } from 'react';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { decodePicture } from '#pages/shared/pictures/decode-picture.ts';
import { loadSceneImages } from '#painting/painter/image-sources.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { Scene } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { PrintedPages } from './printed-pages.ts';

/** Times the size at which the whole page is seen. */
const closest = 4;

/**
 * Shows one page on a canvas that an effect paints anew when the pages, the place, the zoom or
 * `failed` change. Places count from 0 inside; what people read and type are the document's own
 * numbers, or the place plus 1 where it has none.
 */
export function PagePreview({
  pages,
  failed,
}: {
  /** Nothing while they are laid out. */
  readonly pages: PrintedPages | undefined;
  /**
   * Has to stay the same function between drawings, or each drawing paints the page again.
   */
  readonly failed: (error: unknown) => void;
}) {
  const [wanted, setPage] = useState(0);
  const [zoom, setZoom] = useState(1);
  // What is being typed, kept even while it names no page; undefined shows the number of the
  // current page.
  const [typed, setTyped] = useState<string>();
  const desk = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  const count = pages?.count ?? 0;
  const numbers = pages?.numbers;
  // `wanted` may lie past the end after the pages were laid out anew: 8 with three pages gives 2,
  // and without pages it gives 0.
  const page = Math.max(0, Math.min(wanted, count - 1));
  useEffect(() => {
    // With a count of 0 the canvas isn't there at all, so this must come before the refs are used.
    if (!pages?.count) return;
    const shown = new AbortController();
    paintPage(canvas.current!, desk.current!, pages.page(page), zoom, shown.signal).catch(failed);
    // Ends the painting for the page before, so that a slow one can't appear over a newer one.
    return () => shown.abort();
  }, [pages, page, zoom, failed]);
  const turn = (to: number) => {
    // Otherwise the input would go on showing typed text instead of the new page's number.
    setTyped(undefined);
    setPage(Math.max(0, Math.min(to, count - 1)));
  };
  const button = (label: string, icon: string, enabled: boolean, onClick: () => void) => (
    <Button
      size="small"
      appearance="subtle"
      icon={<Icon name={icon} />}
      title={label}
      disabled={!enabled}
      onClick={onClick}
    />
  );
  return (
    <section className="page-preview" aria-label={tr('Preview')}>
      <div className="page-preview-desk" ref={desk}>
        {pages?.count === 0 ? (
          <p role="status">{tr('There is nothing to print.')}</p>
        ) : (
          <canvas ref={canvas} />
        )}
      </div>
      <footer>
        {button(tr('Previous Page'), 'ChevronLeft', page > 0, () => turn(page - 1))}
        <Input
          size="small"
          aria-label={tr('Page')}
          value={typed ?? String(numbers?.[page] ?? (count && page + 1))}
          onFocus={event => event.currentTarget.select()}
          onChange={(_, { value }) => {
            setTyped(value);
            const number = Number.parseInt(value, 10);
            // With `numbers` [1, 2, 5], typing 5 gives place 2. Unreadable text gives NaN, which
            // ends as -1 or NaN; both fail the test below, and the page stays.
            const place = numbers ? numbers.indexOf(number) : number - 1;
            if (place >= 0 && place < count) setPage(place);
          }}
          onBlur={() => setTyped(undefined)}
          // The page shows already: the key isn't meant for the dialog around.
          onKeyDown={event => event.key === 'Enter' && event.preventDefault()}
        />
        <span>
          {numbers?.some((number, at) => number !== at + 1)
            ? tr('({place} of {count})', { place: page + 1, count })
            : tr('of {count}', { count })}
        </span>
        {button(tr('Next Page'), 'ChevronRight', page < count - 1, () => turn(page + 1))}
        <span className="space" />
        {button(tr('Zoom Out'), 'ZoomOut', zoom > 1, () => setZoom(zoom / Math.SQRT2))}
        {button(tr('Whole Page'), 'PageFit', zoom > 1, () => setZoom(1))}
        {button(tr('Zoom In'), 'ZoomIn', zoom < closest, () => setZoom(zoom * Math.SQRT2))}
      </footer>
    </section>
  );
}

async function paintPage(
  canvas: HTMLCanvasElement,
  desk: HTMLElement,
  laidOut: Scene | Promise<Scene>,
  zoom: number,
  shown: AbortSignal,
): Promise<void> {
  const scene = await laidOut;
  const images = await loadSceneImages(scene, {
    decode: decodePicture,
    createCanvas: (width, height) => Object.assign(document.createElement('canvas'), { width, height }),
  });
  // Asked after both waits and before the canvas is touched. From here on nothing waits, so two
  // paintings can't mix.
  if (shown.aborted) return;
  const margin = 24;
  // The scale at which the page fits both ways. A desk of 624 by 424 and a scene of 600 by 800
  // give the smaller of 1 and 0.5.
  const whole = Math.min(
    (desk.clientWidth - margin) / scene.width,
    (desk.clientHeight - margin) / scene.height,
  );
  const scale = whole * zoom;
  // Canvas dots for each unit of the scene. With that 0.5, zoom 2 and a pixel ratio of 1.5, the
  // canvas is 900 by 1200 dots and shown 600 pixels wide.
  const pixels = scale * devicePixelRatio;
  // Setting the size also clears the canvas and resets its context, so it comes before the white
  // ground and the painting.
  Object.assign(canvas, { width: scene.width * pixels, height: scene.height * pixels });
  canvas.style.width = `${scene.width * scale}px`;
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#FFFFFF';
  context.fillRect(0, 0, canvas.width, canvas.height);
  paintScene(context, scene, pixels, images);
}
