// The order in which the schema wants the children of a workbook's elements.
import { namesInOrder } from '#core/lossless/child-order.ts';

export const worksheetOrder = namesInOrder('worksheet');
export const chartSheetOrder = namesInOrder('chartsheet');
export const workbookOrder = namesInOrder('workbook');
export const tableOrder = namesInOrder('table');
export const headerFooterOrder = namesInOrder('headerFooter');
export const pivotOrder = namesInOrder('pivotTableDefinition');
export const metadataOrder = namesInOrder('metadata');
export const stylesheetOrder = namesInOrder('styleSheet');
export const borderOrder = namesInOrder('border');
export const cellFormatOrder = namesInOrder('xf');
