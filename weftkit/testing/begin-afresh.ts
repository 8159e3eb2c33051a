/** What the tests of another file have left on the page, such as their last emoji, isn't this one's. */
localStorage.clear();
