import { Field, type FieldProps } from '@/foundation/ui/kit';
import { formatPhone } from '@/session/phoneNumbers';

const HOME = '+237';

/**
 * Formats a stored number for the field. Numbers of Cameroon lose their
 * country code, which the field shows as a prefix.
 */
export const asTyped = (phone: string | null | undefined): string => formatPhone(phone).replace(/^\+237\s*/, '');

/** Phone number field. Numbers without a plus sign are numbers of Cameroon. */
export const NumberField = (props: FieldProps) => (
  <Field
    keyboardType="phone-pad"
    maxLength={20}
    placeholder="6XX XX XX XX"
    {...props}
    prefix={props.value?.trim().startsWith('+') ? undefined : HOME}
  />
);
