import { createStore } from '@/foundation/stores/store';
import { faces } from './fontFiles';

const ready = createStore(false);
/** True as well when they can't be had: texts are drawn all the same. */
export const useFontsReady = (): boolean => ready.use();

async function load(name: string, file: unknown) {
  const face = new FontFace(name, `url("${file}")`);
  document.fonts.add(face);
  await face.load();
}

/** Called first of all, so that they are on their way while the rest of the app starts. */
export async function loadFonts(): Promise<void> {
  await Promise.allSettled(Object.entries(faces).map(([name, file]) => load(name, file)));
  ready.set(true);
}
