// Turns one photo of a phone into JPEG.
import { parentPort, workerData } from 'node:worker_threads';
import convert from 'heic-convert';

parentPort!.postMessage(new Uint8Array(await convert({ buffer: workerData, format: 'JPEG', quality: 0.92 })));
