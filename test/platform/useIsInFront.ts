/** Most tests draw a screen without the pages around it. */
export const useIsInFront = () => true;
