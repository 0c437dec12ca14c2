// The order in which the schema wants the children of workbook and worksheet.
import { namesInOrder } from '#core/lossless/child-order.ts';

export const worksheetOrder = namesInOrder('worksheet');
export const workbookOrder = namesInOrder('workbook');
