import { Field, type FieldProps } from '@/foundation/ui/kit';
import { formatPhone } from '@/session/phoneNumbers';

const HOME = '+237';

/** A stored number as one types it: those of Cameroon without the country's code, which stands before the field. */
export const asTyped = (phone: string | null | undefined): string => formatPhone(phone).replace(/^\+237\s*/, '');

/** For a phone number, of Cameroon unless it begins with a plus sign. */
export const NumberField = (props: FieldProps) => (
  <Field
    keyboardType="phone-pad"
    maxLength={20}
    placeholder="6XX XX XX XX"
    {...props}
    prefix={props.value?.trim().startsWith('+') ? undefined : HOME}
  />
);
