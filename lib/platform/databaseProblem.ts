/** Why a browser doesn't give the app its databases; on a phone neither happens. */
export type DatabaseProblem = 'openElsewhere' | 'unloaded' | 'unsupported';

export const DATABASE_PROBLEM_TEXTS: Record<DatabaseProblem, string> = {
  openElsewhere:
    'VELQ уже открыт в другой вкладке или окне. Закройте его там, и он продолжит работу здесь.',
  unloaded: 'VELQ загрузился не полностью. Проверьте подключение к интернету и повторите.',
  unsupported:
    'Этот браузер не даёт VELQ хранить данные. Откройте VELQ в обычном окне свежего браузера по адресу https или localhost.',
};

export class DatabaseAccessError extends Error {
  constructor(readonly problem: DatabaseProblem) {
    super(DATABASE_PROBLEM_TEXTS[problem]);
    this.name = 'DatabaseAccessError';
  }
}
