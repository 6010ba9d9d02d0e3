import { ErrorText } from '@/components/ui/ErrorText';
import type { FormErrors as Errors } from '@/lib/guides/forms';

/** How many fields of a long form have to be looked at again. */
export function FormErrors({ errors }: { errors: Errors }) {
  const count = Object.keys(errors).length;
  return (
    <ErrorText
      text={
        count > 0
          ? `Проверьте отмеченные поля: ${count}. Введённые данные сохранены в форме.`
          : null
      }
    />
  );
}
