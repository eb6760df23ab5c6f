export { Button, type ButtonProps } from './Button';
export { Field, type FieldProps } from './Field';
export { HideBackContext, IconButton, type IconButtonProps } from './IconButton';
export { Card, Row, type RowProps, Sep } from './rows';
export { Screen, type ScreenProps } from './Screen';
export { StepHeader } from './StepHeader';
export { Tap } from './Tap';
export { TopBar, type TopBarProps } from './TopBar';
export { Body, type FormTextProps, Title, Wordmark } from './text';
