import { createStore } from '@/foundation/stores/store';
import { faces, weightOf } from './fontFiles';

const ready = createStore(false);
/** Also true if the fonts can't be loaded. Texts then use a fallback font. */
export const useFontsReady = (): boolean => ready.use();

/**
 * Everything but the combining accents. With them, browsers compose letters that the fonts lack, such as "ấ", and draw
 * the second accent over the first. Without them, such letters come whole from the system's font.
 */
const LETTERS = 'U+0-2FF, U+370-10FFFF';

async function load(name: string, file: unknown) {
  // The page may show the last look of the app in this font. With a second one, it would lay out all texts again.
  const shown = [...document.fonts].find(({ family }) => family.includes(name));
  const face = shown ?? new FontFace(name, `url("${file}")`, { weight: weightOf(name), unicodeRange: LETTERS });
  document.fonts.add(face);
  await face.load();
}

/** Called first, so that the fonts load while the rest of the app starts. */
export async function loadFonts(): Promise<void> {
  await Promise.allSettled(Object.entries(faces).map(([name, file]) => load(name, file)));
  ready.set(true);
}
