import { dictionaryOf } from '../joined';
import * as areas from '.';

export const dictionary = dictionaryOf(areas);
export { default as tree } from './tree';
