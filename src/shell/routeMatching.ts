/**
 * Speeds up opening a path. For each path, the router compiles and sorts the patterns of all routes, which takes up to 70 ms on
 * a slow phone. Only routes with the same first segment can match, so it gets only those.
 */

/** A pattern such as "chat/:id", or a layout with the routes inside it. */
type Routes = Readonly<Record<string, string | { path?: string; screens?: Routes }>>;
interface RouteConfig {
  path?: string;
  screens?: Routes;
}

const firstSegment = (path: string): string => /^\/?([^/?#]*)/.exec(path)![1]!;

/** Groups such as "(tabs)" are not part of the path, so the routes inside them can match. */
const isGroup = (pattern: string) => !pattern || /^\([^/]*\)$/.test(pattern);

function matching(routes: Routes, segment: string): Routes {
  const found: Record<string, Routes[string]> = {};
  for (const [name, route] of Object.entries(routes)) {
    const pattern = typeof route === 'string' ? route : (route.path ?? '');
    if (typeof route !== 'string' && route.screens && isGroup(pattern)) {
      found[name] = { ...route, screens: matching(route.screens, segment) };
    } else if (/^[:*(]/.test(pattern) || firstSegment(pattern) === segment) found[name] = route;
  }
  return found;
}

export function routesFor<T extends RouteConfig | undefined>(path: string, config: T): T {
  const segment = firstSegment(path);
  // All routes stay for the root, for encoded segments and for paths that name a group.
  if (!config?.screens || !/^[\w-]+$/.test(segment)) return config;
  return { ...config, screens: matching(config.screens, segment) };
}

type Match = (path: string, config?: RouteConfig, segments?: string[]) => unknown;

/** Must run before the router starts. */
export function speedUpRouter(): void {
  const matcher = require('expo-router/build/fork/getStateFromPath') as { getStateFromPath: Match };
  const match = matcher.getStateFromPath;
  matcher.getStateFromPath = (path, config, segments) => match(path, routesFor(path, config), segments);
}
