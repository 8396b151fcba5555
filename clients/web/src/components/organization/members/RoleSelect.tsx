// Chooses a member's role. An owner can't be appointed.
import type { ComponentProps } from 'react';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

/**
 * A controlled select for the two roles that can be given; the choice is reported to the caller,
 * who has to pass it back as `value`.
 */
export type GivenRole = 'member' | 'admin';

export interface RoleSelectProps extends Omit<ComponentProps<'select'>, 'value' | 'onChange'> {
  /**
   * Wider than `GivenRole`, so a plain role string fits.
   */
  value: string;
  onChange: (role: GivenRole) => void;
  t: Translator;
}

/**
 * The cast relies on the two options below: another option needs `GivenRole` widened too.
 */
export function RoleSelect({ value, onChange, t, ...rest }: RoleSelectProps) {
  return (
    <NativeSelect {...rest} value={value} onChange={(event) => onChange(event.target.value as GivenRole)}>
      <option value="member">{t('settings.members.roleMember')}</option>
      <option value="admin">{t('settings.members.roleAdmin')}</option>
    </NativeSelect>
  );
}
