import type { FieldProps } from './kit/Field';
import { Field } from './kit/Field';

/** A field for a password or code, which neither shows what is typed nor lets the keyboard learn it. */
export const SecretField = (props: FieldProps) => (
  <Field secureTextEntry autoCapitalize="none" autoCorrect={false} autoComplete="off" {...props} />
);
