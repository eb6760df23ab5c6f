import assert from 'node:assert/strict';
import { test } from 'node:test';
import { untilCached } from './screen.ts';
import { signUp } from './steps.ts';
import { inWorld } from './world.ts';

test('a new language applies immediately, a new theme after a restart, and both stay', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const { page, errors } = await world.phone();
    const press = (name: RegExp) => page.getByRole('button', { name }).click();
    const choose = (name: RegExp) => page.getByRole('radio', { name }).click();
    const look = () =>
      page.getByText('Contraste plus fort').evaluate((text) => {
        const { color, fontSize } = getComputedStyle(text);
        return [color, fontSize, document.dir];
      });
    await signUp(page, 'Awa');
    await page.getByRole('tab', { name: 'Me' }).click();

    await press(/^App language/);
    await choose(/^العربية/);
    await page.waitForFunction(() => document.dir === 'rtl');
    // The app's fonts have no Arabic letters, so the browser must know the weight to choose a bold font.
    const title = page.getByRole('heading', { name: /\p{Script=Arabic}/u }).first();
    assert.match(await title.evaluate((text) => getComputedStyle(text).fontWeight), /[67]00/);
    // They have no "ầ" either. Composed from their own accents, it would be no higher than "â".
    const [single, double] = await title.evaluate((text) => {
      const brush = document.createElement('canvas').getContext('2d')!;
      brush.font = `700 100px ${getComputedStyle(text).fontFamily}`;
      return ['â', 'ầ'].map((letter) => brush.measureText(letter).actualBoundingBoxAscent);
    });
    assert.ok(double! > single! + 5, `${double} and ${single}`);
    await press(/العربية$/);
    await choose(/^Français/);

    await press(/^Discussions/);
    await press(/^Thème (?!de)/);
    await choose(/^Sombre/);
    await press(/^Plus tard/);
    await press(/^Taille du texte/);
    await choose(/^Très grande/);
    await press(/^Plus tard/);
    assert.deepEqual(await look(), ['rgb(34, 24, 18)', '16px', 'ltr']);

    await page.getByRole('switch', { name: /^Contraste plus fort/ }).click();
    await untilCached(page);
    await Promise.all([page.waitForEvent('load'), press(/^Redémarrer maintenant/)]);
    assert.deepEqual(await look(), ['rgb(255, 255, 255)', '20px', 'ltr']);
    assert.deepEqual(errors, []);
  }),
);
