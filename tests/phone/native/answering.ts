/** Names that the language or a library asks every object for. */
const NOT_METHODS = new Set(['then', 'toJSON', '__esModule', 'constructor', 'prototype']);

const GRANTED = { granted: true, status: 'granted', canAskAgain: true, expires: 'never' };

/** Gives every missing name a function, and every missing name with a capital letter a class. */
export function answering<T extends object>(known: T, SharedObject?: new () => object): T {
  return new Proxy(known, {
    get(target, name) {
      if (name in target || typeof name !== 'string' || NOT_METHODS.has(name)) return Reflect.get(target, name);
      const isClass = SharedObject && /^[A-Z][a-z]/.test(name);
      const made = isClass
        ? class extends SharedObject {
            constructor() {
              super();
              // biome-ignore lint/correctness/noConstructorReturn: The stand-in must also answer what the class lacks.
              return answering(this);
            }
          }
        : name === 'getConstants'
          ? () => ({})
          : async () => (name.endsWith('PermissionsAsync') ? GRANTED : undefined);
      Reflect.set(target, name, made);
      return made;
    },
  });
}
