/** Everything that the app's script finds on a phone. Bundled and run in a bare context, before the app's script. */
import { installEngine } from './engine';
import { type Host, setHost } from './host';
import { installModules } from './modules';
import { viewManager } from './screen';

export { call, noteNetworkChange, runTask } from './modules';
export { find, tap, texts, type, written } from './screen';

type Define = (factory: unknown, id: number, dependencies: number[]) => void;
const moduleIds: number[] = [];

/** Notes the ids of the app's modules while the script defines them. */
function watchModules(): void {
  let define: Define;
  Object.defineProperty(globalThis, '__d', {
    get: (): Define => (factory, id, dependencies) => {
      moduleIds.push(id);
      define(factory, id, dependencies);
    },
    set: (given: Define) => {
      define = given;
    },
  });
}

type Router = { push(path: string): void };
declare const __r: (id: number) => { router?: Partial<Router> } | undefined;

/** Loads every module of the app, also those that the tests don't need. Returns the router. */
export function loadAll(): Router {
  // The module that this comes from can't be loaded first by itself.
  void globalThis.structuredClone;
  const routers = moduleIds.map((id) => __r(id)?.router);
  return routers.find((router) => typeof router?.push === 'function') as Router;
}

export const hasGlobal = (name: string): boolean => name in globalThis;

export function install(host: Host): void {
  setHost(host);
  installEngine();
  installModules();
  watchModules();
  Object.assign(globalThis, { nativeFabricUIManager: viewManager });
}
