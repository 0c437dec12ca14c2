// The printed pages on the screen, one at a time.
import {
  Button,
  Dialog,
  DialogActions,
  DialogBody,
  DialogContent,
  DialogSurface,
  DialogTitle,
} from '@fluentui/react-components';
import { useEffect, useRef, useState } from 'react';
import type { PrintedPages } from '#pages/output/printed-pages.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { decodePicture } from '#pages/shared/pictures/decode-picture.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { loadSceneImages } from '#painting/painter/image-sources.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { Scene } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { PrintSettings } from '#xlsx/print/print-settings.ts';
import { PrintSettingsFields } from './print-settings.tsx';

/** Lays the pages out, then shows the first one. */
export async function openPrintPreview(view: SheetView): Promise<void> {
  // The layout is awaited before the dialog opens, so `PrintPreview` has pages from its first
  // render and needs no state for waiting.
  const pages = await view.printedPages();
  view.openDialog(() => <PrintPreview view={view} first={pages} />);
}

function PrintPreview({ view, first }: { readonly view: SheetView; readonly first: PrintedPages }) {
  const [pages, setPages] = useState(first);
  // A copy for the fields to show. `change` must set both this and the view's own settings, as the
  // view isn't React state and wouldn't cause a render.
  const [settings, setSettings] = useState(view.printSettings);
  const [index, setIndex] = useState(0);
  const canvas = useRef<HTMLCanvasElement>(null);
  const { count } = pages;
  useEffect(() => {
    // Without pages there is no page 0 to ask for, and a paragraph stands in place of the canvas.
    // An effect runs after the render, so the canvas is in the ref by then.
    if (pages.count > 0) view.do(showPage(canvas.current, pages.page(index)));
  }, [view, pages, index]);
  const close = () => view.openDialog(undefined);
  const change = (next: PrintSettings) => {
    setSettings(next);
    view.setPrintSettings(next);
    // The new settings are handed to the view before it lays the pages out again. Until that is
    // done the old pages stay. The index goes back to 0 because the new layout may have fewer
    // pages than the old one.
    view.do(
      view.printedPages().then(laidOut => {
        setIndex(0);
        setPages(laidOut);
      }),
    );
  };
  const print = () => {
    close();
    view.host.run('file.print');
  };
  // Both buttons stop at the ends, which keeps the index from 0 to `count - 1`. With a single page
  // both are disabled.
  const step = (label: string, icon: string, by: number) => (
    <Button
      appearance="subtle"
      icon={<Icon name={icon} />}
      aria-label={label}
      disabled={index + by < 0 || index + by >= count}
      onClick={() => setIndex(index + by)}
    />
  );
  return (
    <Dialog open onOpenChange={close}>
      <DialogSurface className="print-preview" style={{ width: 'fit-content', maxWidth: '90vw' }}>
        <DialogBody>
          <DialogTitle>{tr('Print Preview')}</DialogTitle>
          <DialogContent className="print-preview-content">
            <PrintSettingsFields settings={settings} change={change} />
            {count === 0 ? <p>{tr('The sheet has nothing to print.')}</p> : <canvas ref={canvas} />}
          </DialogContent>
          <DialogActions>
            {step(tr('Previous Page'), 'ChevronLeft', -1)}
            <span>{tr('Page {page} of {count}', { page: Math.min(index + 1, count), count })}</span>
            {step(tr('Next Page'), 'ChevronRight', 1)}
            <Button onClick={close}>{tr('Close')}</Button>
            <Button appearance="primary" disabled={count === 0} onClick={print}>
              {tr('Print…')}
            </Button>
          </DialogActions>
        </DialogBody>
      </DialogSurface>
    </Dialog>
  );
}

/**
 * Draws one page, which may still be on its way as a promise. The scene and its pictures are
 * awaited before the canvas is touched, so the previous page stays visible meanwhile.
 */
async function showPage(canvas: HTMLCanvasElement | null, laidOut: Scene | Promise<Scene>): Promise<void> {
  const scene = await laidOut;
  const images = await loadSceneImages(scene, {
    decode: decodePicture,
    createCanvas: (width, height) => Object.assign(document.createElement('canvas'), { width, height }),
  });
  const context = canvas?.getContext('2d');
  if (!canvas || !context) return;
  // CSS pixels for one unit of the scene, by whichever side is tighter. A scene of 600 by 800 in a
  // window 1020 high gives the smaller of 800/800 and 620/600, which is 1.
  const fits = Math.min((innerHeight - 220) / scene.height, 620 / scene.width);
  // The bitmap has the screen's real pixels: at a ratio of 2 that scene gets 1200 by 1600, shown
  // 600 wide. Only the width is styled, and the height follows from the bitmap's proportions.
  const scale = fits * devicePixelRatio;
  // Setting the size of a canvas clears it and resets its context, so this has to come before any
  // painting.
  Object.assign(canvas, { width: scene.width * scale, height: scene.height * scale });
  canvas.style.width = `${scene.width * fits}px`;
  // The cleared canvas is transparent; the white fill is the paper under the scene.
  context.fillStyle = '#FFFFFF';
  context.fillRect(0, 0, canvas.width, canvas.height);
  paintScene(context, scene, scale, images);
}
