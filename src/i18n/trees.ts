import type { Lang } from './languages';
import type { Tree } from './types';

/** One line for each language with a tree in its folder. A tree is built when its first text is asked for. */
export const treeLoaders: Partial<Record<Lang, () => Partial<Tree>>> = {};
