import type { FieldProps } from './kit/Field';
import { Field } from './kit/Field';

/** A field for a password or a code, which hides the text and keeps the keyboard from learning it. */
export const SecretField = (props: FieldProps) => (
  <Field secureTextEntry autoCapitalize="none" autoCorrect={false} autoComplete="off" {...props} />
);
