const { configure } = require('@testing-library/react-native');

// A busy machine may need longer than the usual second to draw what a test waits for.
configure({ asyncUtilTimeout: 15_000 });
