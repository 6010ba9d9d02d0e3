import { HealthNotice } from './HealthNotice';

/** An imported workout stays on the iPhone that has imported it. */
export function HealthDetailsScreen() {
  return (
    <HealthNotice title="Тренировка" text="Тренировка доступна владельцу аккаунта на iPhone." />
  );
}
