/**
 * The phone number rules of all countries. They are large, so only `phoneNumbers.ts` loads this file, and only when it
 * is needed.
 */
import { AsYouType, getExampleNumber, isValidPhoneNumber, parsePhoneNumberFromString } from 'libphonenumber-js/max';
import mobileExamples from 'libphonenumber-js/mobile/examples';

export { AsYouType, getExampleNumber, isValidPhoneNumber, mobileExamples, parsePhoneNumberFromString };
