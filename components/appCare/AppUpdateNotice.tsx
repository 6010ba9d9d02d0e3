import { lazy, Suspense, type ComponentType } from 'react';

const UpdateDialog = lazy(async (): Promise<{ default: ComponentType }> => {
  try {
    return { default: (await import('./UpdateDialog')).UpdateDialog };
  } catch {
    return { default: () => null };
  }
});

/** Tells the rider about a newer version of the app. It comes after the first screen. */
export function AppUpdateNotice() {
  return (
    <Suspense fallback={null}>
      <UpdateDialog />
    </Suspense>
  );
}
