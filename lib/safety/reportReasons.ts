/** Why something is reported, in the order in which the form lists it. */
export const REPORT_REASONS = [
  { value: 'spam', label: 'Спам или мошенничество' },
  { value: 'harassment', label: 'Травля или преследование' },
  { value: 'violence', label: 'Угрозы или насилие' },
  { value: 'sexual_content', label: 'Сексуальный контент' },
  { value: 'child_safety', label: 'Безопасность детей' },
  { value: 'illegal_content', label: 'Другой незаконный контент' },
  { value: 'other', label: 'Другое нарушение' },
] as const;
