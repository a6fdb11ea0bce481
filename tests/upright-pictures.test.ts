import { testPictures } from "./street-pictures";

testPictures("phone held upright", [1, "wide"], [4, "standard"]);
