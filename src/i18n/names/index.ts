export { COUNTRY_NAMES } from './countries';
export { MONTHS, WEEKDAYS } from './days';
