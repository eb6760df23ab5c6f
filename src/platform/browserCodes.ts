/**
 * Browser only: what reads codes where the browser itself can't. Left alone, the library would fetch its engine from a
 * server of strangers. Loaded only when a code is to be read.
 */
import { prepareZXingModule } from 'barcode-detector';
import engine from 'zxing-wasm/reader/zxing_reader.wasm';

prepareZXingModule({ overrides: { locateFile: (file: string) => (file.endsWith('.wasm') ? engine : file) } });
