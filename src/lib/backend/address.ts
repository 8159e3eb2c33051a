/** Where the backend is. Pages of a test run may each have another one. */
export function createAddress() {
  let baseUrl = '';

  /** Puts the backend in front of a path; any other address is left as it is. */
  const backendUrl = (path: string) => (path.startsWith('/') ? baseUrl + path : path);

  return {
    backendUrl,

    use(url: string) {
      baseUrl = url.replace(/\/$/, '');
    },

    /** As secure as the backend's own address, so that no token travels in the open. */
    socketUrl(path: string) {
      const url = new URL(backendUrl(path), globalThis.location?.href);
      url.protocol = url.protocol === 'https:' ? 'wss:' : 'ws:';
      return url.href;
    },

    /**
     * Makes upload addresses in a JSON text whole. Only strings that begin with one are addresses: an
     * escaped quote in front of it belongs to a longer string, and what people wrote stays as it is.
     */
    wholeUploads: (json: string) =>
      baseUrl
        ? json.replace(
            /"\/api\/uploads\/(?<!(?:\\|"text"\s*:\s*)"\/api\/uploads\/)/g,
            () => `"${baseUrl}/api/uploads/`,
          )
        : json,
  };
}

export type Address = ReturnType<typeof createAddress>;
