import type { Page } from 'playwright-core';

/** Changes the ride database behind the app's back. The page, which shows the app, leaves it. */
export async function changeRideDatabase(
  page: Page,
  url: string,
  statements: readonly string[],
): Promise<void> {
  const script = page.workers().find((worker) => worker.url().includes('sqliteWorker'));
  if (!script) throw new Error('The app has not opened its databases');
  // Any address without the app, since the databases belong to one page at a time.
  await page.goto(`${url}/favicon.ico`);
  const failures = await page.evaluate(
    async ({ script, statements }) => {
      const worker = new Worker(script);
      const failures: string[] = [];
      for (const [name, ...values] of [['open', 'velq'], ...statements]) {
        worker.postMessage({ id: 1, name, arguments: values });
        const { error } = await new Promise<{ error?: string }>((resolve) =>
          worker.addEventListener('message', ({ data }) => resolve(data), { once: true }),
        );
        if (error) failures.push(error);
      }
      worker.terminate();
      return failures;
    },
    { script: script.url(), statements: statements.map((sql) => ['run', 'velq', sql]) },
  );
  if (failures.length > 0) throw new Error(failures.join('\n'));
}
