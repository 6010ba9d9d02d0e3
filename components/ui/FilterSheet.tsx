import { Sheet, type SheetProps } from './Sheet';

export type FilterSheetProps = Pick<
  SheetProps,
  'title' | 'subtitle' | 'onClose' | 'closeLabel' | 'children' | 'footer' | 'avoidKeyboard'
>;

/** The sheet of filters and other choices. */
export function FilterSheet(props: FilterSheetProps) {
  return <Sheet {...props} />;
}
