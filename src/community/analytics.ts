import type { RunPhase } from "../core/run-state";
import type { AnalyticsService } from "../core/services/analytics";
import { districtTable } from "../core/tables";
import { parseAddress } from "./page-address";
import { siteSettings } from "./site-settings";

export type StageOutcome = "started" | "completed" | "defeated";

/** What the reporter can reach of the page. */
export interface AnalyticsRuntime {
  readonly referrer: string;
  allowed(): boolean;
  writable(): boolean;
  read(): string | null;
  write(choice: "on" | "off"): void;
  disable(flag: boolean): void;
  command(...args: unknown[]): void;
  clearQueue(): void;
  clearCookies(): void;
  /** Answers the function that removes the tag again. */
  load(onError: () => void): () => void;
  /** Answers the function that calls it off. */
  defer(work: () => void): () => void;
}

export const cookiePrefix = "wf_game";
const hitLimit = 40; // for one page load, the page view included
const pageTitle = "Wrackfen Hyperlash";
const phases: readonly RunPhase[] = ["ready", "playing", "paused", "upgrade", "dead", "victory"];
const beforeRun: readonly string[] = ["ready", "dead", "victory"] satisfies RunPhase[];
const testKey = /^(test|qa|debug|benchmark|automation|preview)($|[-_])/i;

/** Only the game itself, on its own site, in a person's own browser. */
export function isAnalyticsAllowed(address: string, native: boolean, automated: boolean): boolean {
  const url = parseAddress(address);
  if (native || automated || !url) return false;
  const { origin, pathname, searchParams } = url;
  return (
    origin === siteSettings.origin &&
    pathname === "/" &&
    ![...searchParams.keys()].some((key) => testKey.test(key)) &&
    searchParams.get("analytics") !== "off"
  );
}

export function referrerOrigin(address: string): string {
  const url = parseAddress(address);
  return url && (url.protocol === "http:" || url.protocol === "https:") ? url.origin : "";
}

function configuration(referrer: string) {
  const notSet = "(not set)";
  return {
    page_location: `${siteSettings.origin}/`, // never the real address, with its query and fragment
    page_referrer: referrer,
    page_title: pageTitle,
    send_page_view: false,
    allow_google_signals: false,
    allow_ad_personalization_signals: false,
    cookie_domain: "none",
    cookie_path: "/",
    cookie_prefix: cookiePrefix,
    cookie_flags: "SameSite=Lax;Secure",
    cookie_expires: 1440 * 60 * 60, // 60 days
    cookie_update: false,
    campaign_source: referrer ? new URL(referrer).hostname : "(direct)",
    campaign_medium: referrer ? "referral" : "(none)",
    campaign_id: notSet,
    campaign_name: notSet,
    campaign_term: notSet,
    campaign_content: notSet,
    linker: { accept_incoming: false, domains: [] },
    url_passthrough: false,
    ads_data_redaction: true,
  };
}

/** Reports visits and the outcome of stages, once the player has said yes and the main menu has shown. */
export class GameAnalytics implements AnalyticsService {
  private consent = false;
  private ready = false;
  private loaded = false;
  private stopped = false; // for as long as this page lives
  private count = 0;
  private pending: { stage: number; outcome: StageOutcome }[] = [];
  private cancel: (() => void) | undefined;
  private removeScript: (() => void) | undefined;
  private lastPhase = "";
  private lastStage = 0;
  private activeStage = 0; // whose start was reported

  constructor(private readonly runtime: AnalyticsRuntime) {
    runtime.disable(true);
    if (!runtime.allowed()) return;
    this.consent = this.isConsentStored();
    if (!this.consent) runtime.clearCookies();
  }

  get available(): boolean {
    return this.runtime.allowed();
  }

  get enabled(): boolean {
    return this.consent;
  }

  /** The player has said yes again, after collection had ended for this page. */
  get nextVisit(): boolean {
    return this.consent && this.stopped;
  }

  private isConsentStored(): boolean {
    try {
      return this.runtime.writable() && this.runtime.read() === "on";
    } catch {
      return false;
    }
  }

  setConsent(on: boolean): boolean {
    const { runtime } = this;
    const isWritable = runtime.writable();
    if (!on || !isWritable) this.stop();
    if (on && !isWritable) return false;
    const choice = on ? "on" : "off";
    try {
      runtime.write(choice);
      this.consent = on && runtime.read() === choice && this.available;
    } catch {
      this.consent = false;
    }
    if (this.consent) this.schedule();
    else this.stop();
    return this.consent;
  }

  /** Another tab may have taken the consent back. */
  syncConsent(): void {
    if (!this.isConsentStored() || !this.available) this.stop();
  }

  menuReady(): void {
    this.ready = true;
    this.schedule();
  }

  observePhase(phase: string, stage: number, reset = false): void {
    const isStage = Number.isInteger(stage) && stage >= 1 && stage <= districtTable.length;
    if (reset || !isStage || !phases.some((known) => known === phase)) {
      this.activeStage = 0;
      this.lastPhase = "";
      return;
    }
    if (phase === this.lastPhase && stage === this.lastStage) return;
    const previous = this.lastPhase;
    this.lastPhase = phase;
    this.lastStage = stage;
    if (phase === "ready") this.activeStage = 0;
    if (phase === "playing" && beforeRun.includes(previous)) {
      this.activeStage = this.consent ? stage : 0;
      this.stage(stage, "started");
    }
    if ((phase === "victory" || phase === "dead") && this.activeStage === stage) {
      this.activeStage = 0;
      this.stage(stage, phase === "victory" ? "completed" : "defeated");
    }
  }

  private get isCollecting(): boolean {
    return this.consent && this.ready && !this.stopped;
  }

  stage(stage: number, outcome: StageOutcome): void {
    const pageView = this.loaded ? 0 : 1;
    if (!this.isCollecting || this.count + this.pending.length + pageView >= hitLimit) return;
    this.pending.push({ stage, outcome });
    this.schedule();
  }

  schedule(): void {
    if (this.cancel || !this.isCollecting) return;
    this.cancel = this.runtime.defer(() => {
      this.cancel = undefined;
      this.flush();
    });
  }

  flush(): void {
    try {
      this.syncConsent();
      if (!this.consent || this.stopped || !this.available) return;
      if (!this.loaded) this.start();
      for (const hit of this.pending) {
        if (this.count >= hitLimit) break;
        this.hit("game_stage", hit);
      }
      this.pending = [];
    } catch {
      this.stop();
    }
  }

  private start(): void {
    const { runtime } = this;
    this.loaded = true;
    const config = configuration(referrerOrigin(runtime.referrer));
    const { page_location, page_referrer, page_title } = config;
    const denied = { ad_storage: "denied", ad_user_data: "denied", ad_personalization: "denied" };
    runtime.disable(false);
    runtime.command("consent", "default", { analytics_storage: "granted", ...denied });
    runtime.command("set", config);
    runtime.command("js", new Date());
    runtime.command("config", siteSettings.analyticsId, config);
    this.hit("page_view", { page_location, page_referrer, page_title });
    this.removeScript = runtime.load(() => this.stop());
  }

  private hit(event: string, fields: object): void {
    this.runtime.command("event", event, { send_to: siteSettings.analyticsId, ...fields });
    this.count++;
  }

  stop(): void {
    const { runtime } = this;
    runtime.disable(true);
    this.consent = false;
    this.stopped = this.loaded; // before the tag was ever there, a later yes can still start it
    this.cancel?.();
    this.cancel = undefined;
    this.removeScript?.();
    this.removeScript = undefined;
    this.pending = [];
    this.activeStage = 0;
    runtime.clearQueue();
    runtime.clearCookies();
  }
}
