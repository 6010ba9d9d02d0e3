/** What opens over the feed; one at a time. */
export type FeedSheet = 'search' | 'home' | 'filters' | 'sort' | 'plans';
