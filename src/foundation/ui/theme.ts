/**
 * Colours, typefaces, sizes and wallpapers of the whole app. They are computed once at the start, because style
 * sheets keep the values that they were created with. A new choice applies after a restart.
 */

import { device } from '@/platform/device';
import { readPref } from '../stores/prefs';
import { typeface } from './typeface';

const light = {
  primary: '#B2432A',
  forest: '#1F4A3C',
  gold: '#E9B44C',
  ground: '#FAF4EC',
  surface: '#FFFFFF',
  tint: '#F6E2D8',
  forestTint: '#DCE8E2',
  goldTint: '#FCEFC7',
  goldInk: '#5C4300',
  ink: '#221812',
  inkSoft: '#4A3A31',
  muted: '#6B5448',
  /** Examples in empty fields: lighter than any entry, and still readable. */
  example: '#806B5F',
  line: '#EEDFD2',
  lineSoft: '#F3E8DD',
  danger: '#B2432A',
  white: '#FFFFFF',
  bubbleTheirs: '#FFFFFF',
  overlay: 'rgba(34,24,18,0.45)',
};

type Colors = Readonly<typeof light>;

const dark: Colors = {
  primary: '#D2603F',
  forest: '#8CC7AE',
  gold: '#E9B44C',
  ground: '#15100C',
  surface: '#221A15',
  tint: '#3B2219',
  forestTint: '#1C3028',
  goldTint: '#3A2E14',
  goldInk: '#F2D48A',
  ink: '#F5ECE3',
  inkSoft: '#DCCBBD',
  muted: '#A8958A',
  example: '#94827A',
  line: '#3A2E27',
  lineSoft: '#2B221C',
  danger: '#EA7A62',
  white: '#FFFFFF',
  bubbleTheirs: '#2A211B',
  overlay: 'rgba(0,0,0,0.6)',
};

const lightContrast: Colors = {
  ...light,
  primary: '#9A3620',
  ink: '#000000',
  inkSoft: '#2A1E17',
  muted: '#3F2F26',
  example: '#6B5448',
  line: '#A88E7C',
  lineSoft: '#D9C6B6',
  danger: '#9A2A14',
};

const darkContrast: Colors = {
  ...dark,
  ground: '#000000',
  surface: '#16100C',
  ink: '#FFFFFF',
  inkSoft: '#F0E4DA',
  muted: '#D6C6BA',
  example: '#A8958A',
  line: '#7A6A5F',
  lineSoft: '#3E332C',
  danger: '#FF8F75',
};

/** The stored value: "system", "light" or "dark". */
export const themeChoice: string = readPref('theme', 'system');
export const isDark: boolean = themeChoice === 'dark' || (themeChoice === 'system' && device.prefersDark());
export const highContrast: boolean = readPref('contrast', '0') === '1';
/** The stored value: "small", "normal", "large" or "xlarge". */
export const textSize: string = readPref('textSize', 'normal');

export const colors: Colors = isDark ? (highContrast ? darkContrast : dark) : highContrast ? lightContrast : light;

/** Font family names, under which the root layout registers the fonts. */
export const fonts = {
  display: typeface('BricolageGrotesque_700Bold'),
  body: typeface('Figtree_400Regular'),
  bodyMedium: typeface('Figtree_500Medium'),
  bodySemi: typeface('Figtree_600SemiBold'),
  bodyBold: typeface('Figtree_700Bold'),
} as const;

const factor = new Map([
  ['small', 0.9],
  ['large', 1.12],
  ['xlarge', 1.25],
]).get(textSize);

/** A font size or line height in the user's text size, rounded to half a point. */
export function fs(size: number): number {
  return Math.round(size * (factor ?? 1) * 2) / 2;
}

export const radius = { sm: 10, md: 14, lg: 18, xl: 24, pill: 999 } as const;

export function space(n: number): number {
  return n * 4;
}

/** Chat wallpapers in the order in which the chooser shows them. */
export const WALLPAPERS = {
  plain: { light: light.ground, dark: dark.ground },
  sand: { light: '#F3E6D3', dark: '#1E1712' },
  clay: { light: '#F6E2D8', dark: '#2A1812' },
  forest: { light: '#DCE8E2', dark: '#132520' },
  gold: { light: '#FCEFC7', dark: '#2A220F' },
  night: { light: '#2B2F3A', dark: '#0D1016' },
  sky: { light: '#DDEBF7', dark: '#101B26' },
  rose: { light: '#F7DDE3', dark: '#2A1419' },
} as const;

type WallpaperName = keyof typeof WALLPAPERS;

/** The wallpaper's colour in the current theme. An unknown name counts as `plain`. */
export function wallpaperColor(name: string): string {
  const paper = Object.hasOwn(WALLPAPERS, name) ? WALLPAPERS[name as WallpaperName] : WALLPAPERS.plain;
  return isDark ? paper.dark : paper.light;
}
