/** Where the two men's face pictures lie. */
export const heroPortraitPath = "/portraits/rovan-face-v2.png";
export const wardenPortraitPath = "/portraits/warden-field-face-v2.png";
