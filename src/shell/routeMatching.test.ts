/*
 * Compares the router's results with and without the route filter. The names of the screen files
 * supply both the route configuration and the sample paths, so a new screen joins the comparison
 * by itself. A second test measures how much of the configuration the filter leaves.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { getStateFromPath } from 'expo-router/build/fork/getStateFromPath';
import { getNavigationConfig } from 'expo-router/build/getLinkingConfig';
import { getRoutes } from 'expo-router/build/getRoutes';
import { inMemoryContext } from 'expo-router/build/testing-library/context-stubs';
import { routesFor } from './routeMatching';

const files = readdirSync(join(__dirname, '../screens'), { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.tsx$/.test(file))
  .map((file) => file.replace(/\.tsx$/, ''));
const routes = getRoutes(inMemoryContext(Object.fromEntries(files.map((file) => [file, () => null]))))!;
const config = getNavigationConfig(routes, true, { sitemap: true, notFound: true });

const paths = files
  .filter((file) => !/_layout|\+/.test(file))
  .flatMap((file) => {
    // Groups go first, so that `(tabs)/index` becomes `index` and then the empty root path.
    const visible = file.replace(/\(\w+\)\//g, '').replace(/(^|\/)index$/, '');
    const path = `/${visible.replace(/\[(\.\.\.)?\w+\]/g, 'a1')}`;
    // The last form keeps group names. With one in front, `routesFor` returns the whole
    // configuration.
    return [path, `${path}?from=link&x=%2Fchats`, `/${file.replace(/\[(\.\.\.)?\w+\]/g, 'a1')}`];
  });

test('every path opens the same screen as when all routes are searched', () => {
  expect(paths.length).toBeGreaterThan(300);
  for (const path of [...paths, '/', '', '/nowhere', '/chat', '/chat/1/2/3', '/%63hats', '//wallet//']) {
    const found = getStateFromPath(path, routesFor(path, config) as typeof config);
    // The path stands on both sides so that a failure shows which one differs.
    expect([path, found]).toEqual([path, getStateFromPath(path, config)]);
  }
});

test('only routes that can match are searched', () => {
  const [all, few] = [config, routesFor('/chat/a1', config)].map((one) => JSON.stringify(one).length);
  expect(few).toBeLessThan(all! / 5);
});
