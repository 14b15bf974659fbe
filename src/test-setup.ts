// Spec files share one process: nothing of one may leak into the next.
afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
  sessionStorage.clear();
});
