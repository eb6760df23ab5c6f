import type { Href } from 'expo-router';

/** The path of a screen, with parameters if it has any. The compiler refuses one that leads nowhere. */
export type Path = Extract<Href, string>;
