// A thread that does one piece of heavy work and ends: repairing a damaged workbook.
import { parentPort } from 'node:worker_threads';
import { repairWorkbook } from '#xlsx/repair/repair-workbook.ts';
import type { ConvertReply, ConvertRequest } from './office-convert.ts';

parentPort?.once('message', ({ bytes }: ConvertRequest) => {
  const repair = repairWorkbook(bytes);
  const reply: ConvertReply = { repair };
  parentPort?.postMessage(reply, repair ? [repair.bytes.buffer as ArrayBuffer] : []);
});
