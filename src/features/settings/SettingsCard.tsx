import { Children, Fragment, type ReactNode } from 'react';
import { Card, Sep } from '@/foundation/ui/kit';

interface SettingsCardProps {
  title?: string;
  /** False when the rows have no icons: the lines between them then start further left. */
  icons?: boolean;
  /** Rows. Empty children (`false`, `null`) get no separator. */
  children: ReactNode;
}

/** A card that draws separators between its rows. */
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
