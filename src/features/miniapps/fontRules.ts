/** The app's fonts for pages that can't load files: the CSS rules embed them. */
import { BricolageGrotesque_700Bold } from '@expo-google-fonts/bricolage-grotesque/700Bold';
import { Figtree_400Regular } from '@expo-google-fonts/figtree/400Regular';
import { Figtree_700Bold } from '@expo-google-fonts/figtree/700Bold';
import { toBase64 } from '@/foundation/text/bytes';
import { isPortalPage } from '@/platform/portalPages';

const faces = [
  ['Figtree', 400, Figtree_400Regular],
  ['Figtree', 700, Figtree_700Bold],
  ['Bricolage', 700, BricolageGrotesque_700Bold],
] as const;

async function ruleOf([family, weight, file]: (typeof faces)[number]): Promise<string> {
  // Served from the browser's cache, because the app uses the same fonts.
  const response = await fetch(String(file));
  if (!response.ok || isPortalPage(response, String(file))) return '';
  const data = toBase64(new Uint8Array(await response.arrayBuffer()));
  return `@font-face { font-family: ${family}; font-weight: ${weight}; src: url(data:font/ttf;base64,${data}); }\n`;
}

let rules: Promise<string> | undefined;

/** The CSS rules of the app's fonts. Fonts that fail to load are left out. */
export function fontRules(): Promise<string> {
  rules ??= Promise.all(faces.map((face) => ruleOf(face).catch(() => ''))).then((all) => all.join(''));
  return rules;
}
