import { frenchTexts } from '../frenchSpaces';
import { dictionaryOf } from '../joined';
import * as areas from '.';

export const dictionary = frenchTexts(dictionaryOf(areas));
