/** How the app looks on this device: theme, text size, contrast and motion. */
import { useState } from 'react';
import { Card, Sep, ToggleRow } from '@/foundation/ui/kit';
import { myReduceMotion, setReduceMotion } from '@/foundation/ui/motion';
import { highContrast, textSize, themeChoice } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { ChoiceRow } from './ChoiceRow';
import { useStartChoice } from './startChoices';

export function DisplayChoices() {
  const { t } = useI18n();
  const [theme, pickTheme] = useStartChoice('theme', themeChoice);
  const [size, pickSize] = useStartChoice('textSize', textSize);
  const [contrast, pickContrast] = useStartChoice('contrast', highContrast ? '1' : '0');
  const [isStill, setStill] = useState(myReduceMotion);

  const themes = { system: t.themeSystem, light: t.themeLight, dark: t.themeDark };
  const sizes = { small: t.sizeSmall, normal: t.sizeNormal, large: t.sizeLarge, xlarge: t.sizeXLarge };
  return (
    <>
      <Card title={t.display}>
        <ChoiceRow icon="moon" title={t.theme} labels={themes} value={theme} usual="system" onPick={pickTheme} />
        <Sep />
        <ChoiceRow icon="textSize" title={t.textSize} labels={sizes} value={size} usual="normal" onPick={pickSize} />
      </Card>
      <Card title={t.accessibility}>
        <ToggleRow
          icon="sun"
          title={t.highContrast}
          hint={t.highContrastHint}
          value={contrast === '1'}
          onChange={(on) => pickContrast(on ? '1' : '0')}
        />
        <Sep />
        <ToggleRow
          icon="eye"
          title={t.reduceMotion}
          hint={t.reduceMotionHint}
          value={isStill}
          onChange={(on) => {
            setStill(on);
            setReduceMotion(on);
          }}
        />
      </Card>
    </>
  );
}
