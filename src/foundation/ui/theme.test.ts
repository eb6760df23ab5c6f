/** The theme is computed on import, so each case imports it anew with its own stored choices. */
function themeWith(prefs: Record<string, string>, deviceDark = false) {
  // Must be replaced before the theme is loaded, since `isDark` is worked out only once, on
  // import.
  globalThis.matchMedia = ((query: string) => ({
    matches: deviceDark && query.includes('dark'),
  })) as typeof matchMedia;
  let theme!: typeof import('./theme');
  // The choices are written before the theme is required, and both modules load in the same
  // isolated registry, so the theme reads from the store that was just filled.
  jest.isolateModules(() => {
    const { writePref } = require('../stores/prefs') as typeof import('../stores/prefs');
    for (const [name, value] of Object.entries(prefs)) writePref(name, value);
    theme = require('./theme');
  });
  return theme;
}

beforeEach(() => {
  jest.useFakeTimers();
});

// Only the exact choice "system" asks the device, so "sepia" gives the light theme even on a dark
// one.
test.each([
  ['nothing stored, light device', {}, false, false, '#FAF4EC', '#B2432A'],
  ['nothing stored, dark device', {}, true, true, '#15100C', '#D2603F'],
  ['dark chosen on a light device', { theme: 'dark' }, false, true, '#15100C', '#D2603F'],
  ['light chosen on a dark device', { theme: 'light' }, true, false, '#FAF4EC', '#B2432A'],
  ['an unknown choice', { theme: 'sepia' }, true, false, '#FAF4EC', '#B2432A'],
  ['light with more contrast', { theme: 'light', contrast: '1' }, false, false, '#FAF4EC', '#9A3620'],
  ['dark with more contrast', { theme: 'dark', contrast: '1' }, false, true, '#000000', '#D2603F'],
])('the theme has the right colours: %s', (_, prefs, deviceDark, isDark, ground, primary) => {
  const theme = themeWith(prefs, deviceDark);
  expect([theme.isDark, theme.colors.ground, theme.colors.primary]).toEqual([isDark, ground, primary]);
});

test.each<Record<string, string>>([
  { theme: 'light' },
  { theme: 'light', contrast: '1' },
  { theme: 'dark' },
  { theme: 'dark', contrast: '1' },
])('text is readable on every background: %o', (prefs) => {
  const { colors } = themeWith(prefs);
  // Relative luminance as WCAG defines it, from 0 for black to 1 for white. Each channel is made
  // linear first, and green weighs most.
  const light = (color: string) => {
    const [r = 0, g = 0, b = 0] = [1, 3, 5].map((at) => {
      const part = Number.parseInt(color.slice(at, at + 2), 16) / 255;
      return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * r + 0.7152 * g + 0.0722 * b;
  };
  // Sorting makes the order of the two colours irrelevant. Black on white gives (1 + 0.05) / (0 +
  // 0.05) = 21.
  const contrast = (a: string, b: string) => {
    const [low = 0, high = 0] = [light(a), light(b)].sort((x, y) => x - y);
    return (high + 0.05) / (low + 0.05);
  };
  for (const text of ['ink', 'inkSoft', 'muted', 'danger'] as const) {
    for (const ground of ['ground', 'surface', 'lineSoft'] as const) {
      // The names stand on both sides so that a failure tells which pair is too faint.
      expect([text, ground, contrast(colors[text], colors[ground]) >= 4.5]).toEqual([text, ground, true]);
    }
  }
  for (const ground of ['ground', 'surface'] as const) {
    expect([ground, contrast(colors.example, colors[ground]) >= 4.5]).toEqual([ground, true]);
  }
  expect(contrast(colors.goldInk, colors.goldTint)).toBeGreaterThan(4.5);
});

// 12.5 in small is 11.25, which rounds to the nearest half as 11.5; 15 in xlarge is 18.75 and
// becomes 19. "constructor" would be found on a plain object, but the `Map` has no such entry, so
// the size stays.
test.each([
  ['small', 12.5, 11.5],
  ['normal', 12.5, 12.5],
  ['large', 13, 14.5],
  ['large', 30, 33.5],
  ['xlarge', 15, 19],
  ['constructor', 15, 15],
])('text of the size "%s" turns %d points into %d', (textSize, size, expected) => {
  expect(themeWith({ textSize }).fs(size)).toBe(expected);
});

test('a wallpaper follows the light or dark theme, and an unknown one is plain', () => {
  const { wallpaperColor } = themeWith({ theme: 'light', contrast: '1' });
  // "toString" exists on every object, but only the wallpapers' own names count.
  expect([wallpaperColor('night'), wallpaperColor('toString')]).toEqual(['#2B2F3A', '#FAF4EC']);
  // `plain` uses the ground of the normal dark theme, so more contrast does not turn it into
  // #000000.
  expect(themeWith({ theme: 'dark', contrast: '1' }).wallpaperColor('gone')).toBe('#15100C');
});
