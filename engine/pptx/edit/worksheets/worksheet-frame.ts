// The frame by which a slide shows a worksheet: its workbook, and the picture that stands for it.
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { linkElement } from '#pptx/stored/links/range-labels.ts';

export const worksheetProgram = 'Excel.Sheet.12';

const objectGraphic = 'http://schemas.openxmlformats.org/presentationml/2006/ole';
const compatibility = 'http://schemas.openxmlformats.org/markup-compatibility/2006';

/** Lengths are EMU; the ids are those of the slide's relationships. */
export interface WorksheetFrame {
  readonly id: string;
  readonly name: string;
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  /** As large as the cells are that it shows. */
  readonly own: { readonly width: number; readonly height: number };
  readonly workbook: string;
  /** The workbook is a file of its own. */
  readonly isLinked?: boolean;
  readonly labels?: RangeLabels | undefined;
  readonly preview: string;
}

/** `placeholder` is the one whose place the frame takes. */
export function worksheetFrame(frame: WorksheetFrame, placeholder?: LosslessNode): LosslessNode {
  const { id, name, left, top, width, height } = frame;
  const locks = { ...(placeholder && { noGrp: 1 }), noChangeAspect: 1 };
  return create('p:graphicFrame', {}, [
    create('p:nvGraphicFramePr', {}, [
      create('p:cNvPr', { id, name }),
      create('p:cNvGraphicFramePr', {}, [create('a:graphicFrameLocks', locks)]),
      create('p:nvPr', {}, placeholder ? [placeholder] : []),
    ]),
    create('p:xfrm', {}, [create('a:off', { x: left, y: top }), create('a:ext', { cx: width, cy: height })]),
    create('a:graphic', {}, [
      create('a:graphicData', { uri: objectGraphic }, [
        create('mc:AlternateContent', { 'xmlns:mc': compatibility }, [
          create('mc:Choice', { 'xmlns:v': 'urn:schemas-microsoft-com:vml', Requires: 'v' }, [
            worksheetObject(frame),
          ]),
          create('mc:Fallback', {}, [worksheetObject(frame, previewPicture(frame))]),
        ]),
      ]),
    ]),
  ]);
}

const worksheetObject = ({ own, workbook, isLinked, labels }: WorksheetFrame, picture?: LosslessNode) =>
  create(
    'p:oleObj',
    { name: 'Worksheet', 'r:id': workbook, imgW: own.width, imgH: own.height, progId: worksheetProgram },
    [isLinked ? linkElement(labels) : create('p:embed'), ...(picture ? [picture] : [])],
  );

/** Shows the object to programs that can't draw it. */
export const previewPicture = ({
  id,
  name,
  left,
  top,
  width,
  height,
  preview,
}: Omit<WorksheetFrame, 'own' | 'workbook' | 'isLinked' | 'labels'>): LosslessNode =>
  create('p:pic', {}, [
    create('p:nvPicPr', {}, [create('p:cNvPr', { id, name }), create('p:cNvPicPr'), create('p:nvPr')]),
    create('p:blipFill', {}, [
      create('a:blip', { 'r:embed': preview }),
      create('a:stretch', {}, [create('a:fillRect')]),
    ]),
    create('p:spPr', {}, [
      create('a:xfrm', {}, [
        create('a:off', { x: left, y: top }),
        create('a:ext', { cx: width, cy: height }),
      ]),
      create('a:prstGeom', { prst: 'rect' }, [create('a:avLst')]),
    ]),
  ]);
