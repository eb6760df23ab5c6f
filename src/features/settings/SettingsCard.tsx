import { Children, Fragment, type ReactNode } from 'react';
import { Card, Sep } from '@/foundation/ui/kit';

interface SettingsCardProps {
  title?: string;
  /** False for rows without icons. */
  icons?: boolean;
  /** Rows; those that are not there leave no line. */
  children: ReactNode;
}

/** A card that draws the lines between its rows. */
export const SettingsCard = ({ title, icons = true, children }: SettingsCardProps) => (
  <Card title={title}>
    {Children.toArray(children).map((row, at) => (
      <Fragment key={at}>
        {at > 0 && <Sep inset={icons ? undefined : 16} />}
        {row}
      </Fragment>
    ))}
  </Card>
);
