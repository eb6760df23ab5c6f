/** The rules of all countries' phone numbers. They are large: only `phoneNumbers.ts` loads this file, and late. */
import { AsYouType, getExampleNumber, isValidPhoneNumber, parsePhoneNumberFromString } from 'libphonenumber-js/max';
import mobileExamples from 'libphonenumber-js/mobile/examples';

export { AsYouType, getExampleNumber, isValidPhoneNumber, mobileExamples, parsePhoneNumberFromString };
