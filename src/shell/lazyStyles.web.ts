import { StyleSheet } from 'react-native';

type Styles = Record<string, object>;

/**
 * `StyleSheet.create` turns all styles of a module into CSS rules when the module loads, even those of menus and error states.
 * After this call, each style is compiled when it is first read.
 */
export function compileStylesOnUse(): void {
  const create = StyleSheet.create as (styles: Styles) => Styles;
  const createLazily = (styles: Styles): Styles => {
    const lazy: Styles = {};
    for (const [name, style] of Object.entries(styles)) {
      const get = () => {
        create({ [name]: style });
        Object.defineProperty(lazy, name, { value: style, enumerable: true });
        return style;
      };
      Object.defineProperty(lazy, name, { get, enumerable: true, configurable: true });
    }
    return lazy;
  };
  Object.assign(StyleSheet, { create: createLazily });
}
