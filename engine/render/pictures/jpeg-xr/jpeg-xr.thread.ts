// Decodes one JPEG XR picture. A thread of its own takes whatever a damaged one does to the decoder.
import { parentPort, workerData } from 'node:worker_threads';
import jpegxr from 'jpegxr';
import { decodePixels } from './decode-pixels.ts';

const pixels = decodePixels(await jpegxr(), workerData);
parentPort!.postMessage(pixels, [pixels.data.buffer]);
