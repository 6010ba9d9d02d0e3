import { HealthNotice } from './HealthNotice';

/** Workouts can only be imported on an iPhone. */
export function HealthScreen() {
  return <HealthNotice title="Тренировки" text="Импорт из «Здоровья» доступен на iPhone." />;
}
