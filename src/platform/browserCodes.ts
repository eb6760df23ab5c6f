/**
 * Browser only: reads QR codes where the browser itself can't. The library would fetch its engine from a third-party
 * server, so this file points it to the app's own copy. Import this file only when a code is to be read.
 */
import { prepareZXingModule } from 'barcode-detector';
import engine from 'zxing-wasm/reader/zxing_reader.wasm';

prepareZXingModule({ overrides: { locateFile: (file: string) => (file.endsWith('.wasm') ? engine : file) } });
