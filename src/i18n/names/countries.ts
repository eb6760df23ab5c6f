import { LANGUAGES, type Lang } from '../languages';

type Names = Readonly<Record<Lang, readonly string[]>>;

let data: Names | undefined;

/** Country names by language, in the order of the country list. The data are large and load at the first read. */
export const COUNTRY_NAMES = Object.defineProperties(
  {},
  Object.fromEntries(
    LANGUAGES.map(({ code }) => [
      code,
      {
        enumerable: true,
        get: () => {
          data ??= (require('./countryData') as typeof import('./countryData')).COUNTRY_NAMES_DATA;
          return data[code];
        },
      },
    ]),
  ),
) as Names;
