const text = (value: unknown): string => (typeof value === "string" ? value : "");

/** What the build was told about its site; the defaults lie in `.env`. */
export const siteSettings = {
  /** The one origin on which the community and the analytics are live; empty for none. */
  get origin(): string {
    return text(import.meta.env.VITE_SITE_ORIGIN);
  },
  get analyticsId(): string {
    return text(import.meta.env.VITE_ANALYTICS_ID);
  },
  get analyticsTagUrl(): string {
    return text(import.meta.env.VITE_ANALYTICS_TAG_URL);
  },
  get spamScriptUrl(): string {
    return text(import.meta.env.VITE_SPAM_SCRIPT_URL);
  },
  get spamVerifyUrl(): string {
    return text(import.meta.env.VITE_SPAM_VERIFY_URL);
  },
};
